import { shallowRef } from 'vue'
import { rowsOf, type Field, type Linked, type Row, type Values } from '@/fields/field'
import type { DropDownItem } from '@/fields/options'
import type { Page } from '@/kit/page'

/** The price stands behind the product: "YLY51001A--0.35". */
export const priceIn = ({ value }: DropDownItem) => value.split('--')[1] ?? ''

/**
 * The price list of the chosen supplier. A product that is chosen brings its price along; one whose list is still on its way
 * gets it then, unless the person has written one meanwhile. Prices that are there stay when the supplier changes.
 */
export function useSupplierPrices(page: Page, supplier: string | undefined, form: { values: { value: Values }; fields: { value: Field[] }; set: (field: Field, value: unknown) => void }) {
  const prices = shallowRef(new Map<string, string>())
  const priced = (row: Row, productId = row.values.productId): Row => {
    const price = prices.value.get(String(productId))
    return price ? { ...row, values: { ...row.values, price } } : row
  }

  async function load(chosen?: Linked) {
    if (!chosen) return
    const reply = await page.ajaxGet<DropDownItem[] | null>('Api/ordermanagementPrice/selectPriceProductBySupplierName', { supplierName: chosen.id })
    if (!reply || (form.values.value[supplier!] as Linked | undefined)?.id !== chosen.id) return
    prices.value = new Map((reply.data ?? []).map((item) => [String(item.key), priceIn(item)]))
    if (!prices.value.size) return page.toast('该供应商没有可用的产品型号')
    const details = form.fields.value.find(({ kind }) => kind === 'rows')
    if (details) form.set(details, rowsOf(form.values.value[details.key]).map((row) => (row.values.price ? row : priced(row))))
  }

  return function set(field: Field, value: unknown) {
    const before = rowsOf(form.values.value[field.key])
    const isNew = (row: Row) => row.values.productId !== before.find(({ id }) => id === row.id)?.values.productId
    form.set(field, field.kind === 'rows' ? rowsOf(value).map((row) => (isNew(row) ? priced(row) : row)) : value)
    if (field.key === supplier) load(value as Linked | undefined)
  }
}
