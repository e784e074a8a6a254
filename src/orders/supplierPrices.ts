import { watch } from 'vue'
import { rowsOf, type Field, type FormRow, type Linked, type Values } from '@/fields/field'
import { settledNumber } from '@/fields/numbers'
import type { DropDownItem } from '@/fields/options'
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'

/** The price stands behind the product: "YLY51001A--0.35". It comes with as many places as the field has. */
function priceIn({ value }: DropDownItem, places = 0) {
  const price = value?.split('--')[1] ?? ''
  return price && settledNumber(price, { places, padded: !price.includes('.') })
}

/**
 * The price list of the chosen supplier. A product that is chosen brings its price along; one whose list is still on its way
 * gets it then, unless the person has written one meanwhile. Prices that are there stay when the supplier changes.
 */
export function useSupplierPrices(
  page: Page,
  supplier: string | undefined,
  form: { values: { value: Values }; fields: { value: Field[] }; set: (field: Field, value: unknown) => void },
) {
  let prices = new Map<string, string>()
  /** The prices that came from a list, by row: they do not stay when the row gets another product. */
  const listed = new Map<Code, string>()

  function priced(row: FormRow): FormRow {
    const { id, values } = row
    const own = values.price === listed.get(id) ? '' : values.price
    const price = prices.get(String(values.productId))
    if (price) listed.set(id, price)
    return { ...row, values: { ...values, price: price || own } }
  }

  const chosen = () => (form.values.value[supplier!] as Linked | undefined)?.id
  /** The list could not be had: the next product asks for it again. */
  let isLost = false
  async function load() {
    prices = new Map()
    isLost = false
    const id = chosen()
    if (!id) return
    const reply = await page.ajaxGet<DropDownItem[]>('Api/ordermanagementPrice/selectPriceProductBySupplierName', {
      supplierName: id,
    })
    if (id !== chosen()) return
    isLost = !reply
    if (!reply) return
    if (!reply.data?.length) return page.toast('该供应商没有可用的产品型号')
    const details = form.fields.value.find(({ kind }) => kind === 'rows')
    const places = details?.fields?.find(({ key }) => key === 'price')?.places
    prices = new Map(reply.data.map((item) => [String(item.key), priceIn(item, places)]))
    if (details)
      form.set(
        details,
        rowsOf(form.values.value[details.key]).map((row) => (row.values.price ? row : priced(row))),
      )
  }
  watch(chosen, load, { flush: 'sync' })

  return function set(field: Field, value: unknown) {
    if (!supplier || field.kind !== 'rows') return form.set(field, value)
    const before = rowsOf(form.values.value[field.key])
    const isNew = (row: FormRow) => row.values.productId !== before.find(({ id }) => id === row.id)?.values.productId
    const rows = rowsOf(value)
    form.set(
      field,
      rows.map((row) => (isNew(row) ? priced(row) : row)),
    )
    if (isLost && rows.some(isNew)) load()
  }
}
