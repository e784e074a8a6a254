import { watch } from 'vue'
import { rowsOf, type Field, type FormRow, type Linked, type Values } from '@/fields/field'
import { isSameValue } from '@/fields/kinds'
import { normalizeNumber } from '@/fields/numbers'
import type { DropDownItem } from '@/fields/options'
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'

/**
 * What a supplier's price list has filled in, under a key of the row's values: restored drafts contain it, too. The
 * price is removed when another product is chosen.
 */
const LISTED = '#listed'
interface Listed {
  price?: string
  /** The supplier from whose list the product was chosen. */
  supplier?: Code
}
const listedIn = ({ values }: FormRow) => (values[LISTED] ?? {}) as Listed

/** Reads the price from a product's option, such as "YLY51001A--0.35", and pads it to the field's decimals. */
function priceIn({ value }: DropDownItem, field?: Field) {
  const price = value?.split('--')[1] ?? ''
  return price && field ? normalizeNumber(price, { places: field.places ?? 0, padded: true }) : price
}

/**
 * Fills in the supplier's price when a product is chosen or the price list has loaded, unless the user has entered a
 * price. After a change of supplier, prices stay until the product is chosen again.
 */
export function useSupplierPrices(
  page: Page,
  supplier: string | undefined,
  form: { values: { value: Values }; fields: { value: Field[] }; set: (field: Field, value: unknown) => void },
) {
  let prices = new Map<string, string>()

  function priced(row: FormRow): FormRow {
    const { values } = row
    const entered = values.price === listedIn(row).price ? '' : values.price
    const price = prices.get(String(values.productId))
    const listed: Listed = { price, supplier: chosen() }
    return { ...row, values: { ...values, price: price || entered, [LISTED]: listed } }
  }

  const chosen = () => (form.values.value[supplier!] as Linked | undefined)?.id
  /** Loading the list has failed; choosing a product retries it. */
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
    const field = details?.fields?.find(({ key }) => key === 'price')
    // If a product has several prices, the first one applies.
    prices = new Map([...reply.data].reverse().map((item) => [String(item.key), priceIn(item, field)]))
    const fillIn = () =>
      details &&
      form.set(
        details,
        rowsOf(form.values.value[details.key]).map((row) => (row.values.price ? row : priced(row))),
      )
    // The user may be typing a price.
    const input = page.element?.querySelector('input:focus')
    if (input) input.addEventListener('blur', fillIn, { once: true })
    else fillIn()
  }
  watch(chosen, load, { flush: 'sync' })

  return function set(field: Field, value: unknown) {
    if (!supplier || field.kind !== 'rows') return form.set(field, value)
    const before = rowsOf(form.values.value[field.key])
    function isNew(row: FormRow) {
      const old = before.find(({ id }) => id === row.id)
      if (row.values.productId !== old?.values.productId) return true
      // Choosing the same product again sets the row without changing it.
      return row !== old && isSameValue(row.values, old?.values) && listedIn(row).supplier !== chosen()
    }
    const rows = rowsOf(value)
    form.set(
      field,
      rows.map((row) => (isNew(row) ? priced(row) : row)),
    )
    if (isLost && rows.some(isNew)) load()
  }
}
