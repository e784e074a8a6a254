// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { ref, type Ref } from 'vue'
import type { Field, FormRow, Values } from '@/fields/field'
import type { Page } from '@/kit/page'
import { useSupplierPrices } from './supplierPrices'

const supplier: Field = { key: 'supplierName', kind: 'relation', label: '供应商' }
/**
 * Two decimals, so that a listed 0.355 has to become 0.36 and a listed 3 has to become 3.00.
 */
const details: Field = {
  key: 'orderDetailed',
  kind: 'rows',
  label: '明细',
  fields: [{ key: 'price', kind: 'number', label: '单价', places: 2 }],
}

/** A new form, or one with restored input. */
function form(restored: Values = {}) {
  const values: Ref<Values> = ref(restored)
  // One function per request, in the order of the requests. Calling it answers that request, so a
  // test can let replies arrive late or out of order.
  const lists: ((list?: string[]) => Promise<void>)[] = []
  const page = {
    toast: vi.fn(),
    element: document.body,
    ajaxGet: () =>
      new Promise((resolve) =>
        lists.push(async (list) => {
          // The first letter serves as the product's key: 'A--0.355' is product A. Without a list
          // the reply is undefined, which stands for a failed request.
          resolve(list && { code: 200, data: list.map((value) => ({ key: value.slice(0, 1), value })) })
          // Lets the code that awaits the reply finish before the test goes on.
          await new Promise(setImmediate)
        }),
      ),
  }
  // The watcher runs synchronously, so `buyFrom` has already added its request to `lists` when it
  // returns.
  const set = useSupplierPrices(page as unknown as Page, supplier.key, {
    values,
    fields: ref([supplier, details]),
    set: (field, value) => {
      values.value = { ...values.value, [field.key]: value }
    },
  })
  const row = () => (values.value[details.key] as FormRow[])[0].values
  return {
    values,
    lists,
    page,
    price: () => row().price,
    buyFrom: (id?: number) => set(supplier, id && { id, text: '' }),
    // Merges into the current row but always creates a new row object, as choosing the same
    // product again does.
    write: (more: Values) =>
      set(details, [{ id: 1, values: { ...(values.value[details.key] ? row() : {}), ...more } }]),
  }
}

test("a product gets the current supplier's price, and never another product's", async () => {
  const { lists, page, price, buyFrom, write } = form()
  buyFrom(1)
  buyFrom(2)
  write({ productId: 'A' })
  // This answers supplier 2, the current one. The reply for supplier 1 comes afterwards and must
  // be ignored.
  await lists[1](['A--0.355', 'B--3', 'C'])
  await lists[0](['A--9.99'])
  expect(price()).toBe('0.36')
  write({ productId: 'B' })
  expect(price()).toBe('3.00')
  // C is listed without a price. B's 3.00 came from the list, so it is removed rather than kept as
  // if the user had entered it.
  write({ productId: 'C' })
  expect(price()).toBe('')
  // 7 differs from the listed price, so it counts as entered and survives the change to D, which
  // is not in the list.
  write({ price: '7' })
  write({ productId: 'D' })
  expect(price()).toBe('7')

  // Without a supplier no request is made, so the next entry in `lists` belongs to supplier 3.
  buyFrom()
  write({ productId: 'A' })
  expect(price()).toBe('7')
  buyFrom(3)
  // The request fails. Clearing the price does not retry it, but choosing product B does, which
  // creates `lists[3]`.
  await lists[2]()
  write({ price: '' })
  write({ productId: 'B' })
  await lists[3](['B--0.5'])
  expect(price()).toBe('0.50')
  buyFrom(4)
  await lists[4]([])
  expect(page.toast).toHaveBeenCalledWith('该供应商没有可用的产品型号')
})

test('after a change of supplier, choosing the same product again updates the price', async () => {
  const { lists, price, buyFrom, write } = form()
  buyFrom(1)
  await lists[0](['A--0.5', 'A--0.4'])
  write({ productId: 'A' })
  expect(price(), 'the first of several prices').toBe('0.50')
  // The user overrides the listed 0.50. Choosing A again keeps 0.45, because the row was already
  // priced from supplier 1's list.
  write({ price: '0.45' })
  write({ productId: 'A' })
  expect(price(), 'the same product of the same supplier').toBe('0.45')

  buyFrom(2)
  await lists[1](['A--0.3'])
  // A change to another value of the row is not a choice of product, so the old price stays
  // despite the new supplier.
  write({ number: '5' })
  expect(price()).toBe('0.45')
  write({ productId: 'A' })
  expect(price()).toBe('0.30')
})

test("a restored draft knows which price is the list's", async () => {
  const earlier = form()
  earlier.buyFrom(1)
  await earlier.lists[0](['A--0.5'])
  earlier.write({ productId: 'A' })

  // The round trip through JSON imitates a stored draft. The listed price travels in the row's
  // values, so the new form can tell that 0.50 was not typed.
  const { lists, price, buyFrom, write } = form(JSON.parse(JSON.stringify(earlier.values.value)))
  expect(price()).toBe('0.50')
  buyFrom(2)
  await lists[0](['B--0.3'])
  // C is not in the new list, and the old price is recognised as a listed one, so the field is
  // emptied.
  write({ productId: 'C' })
  expect(price()).toBe('')
})

test('a late price is not put into the field in which the user is typing', async () => {
  const { lists, price, buyFrom, write } = form()
  const input = document.body.appendChild(document.createElement('input'))
  for (const [typed, result] of [
    ['', '0.50'],
    ['7', '7'],
  ]) {
    // A new id in each round, because only a change of supplier loads a list.
    buyFrom(lists.length + 1)
    write({ productId: 'A', price: '' })
    // Any focused input inside the page's element postpones filling in, until it loses the focus.
    input.focus()
    await lists.at(-1)!(['A--0.5'])
    expect(price()).toBe('')
    // The price typed meanwhile is found when the input loses the focus, so 7 stays and only the
    // empty field gets 0.50.
    if (typed) write({ price: typed })
    input.blur()
    expect(price()).toBe(result)
  }
})
