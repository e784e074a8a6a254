// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, defineComponent, h, nextTick, shallowRef } from 'vue'
import { rowsFrom } from '@/kit/rows'
import CardChunk from './CardChunk.vue'

interface Colleague {
  id: number
  nickname?: string
}

/**
 * Both tests share this mock and expect exactly one call, so its calls are cleared after each
 * test; unstubbing the global does not reset them.
 */
const reported = vi.fn()
beforeEach(() => vi.stubGlobal('reportError', reported))
afterEach(() => {
  vi.unstubAllGlobals()
  reported.mockClear()
})

/**
 * The `!` has no effect at run time, so a record without a nickname throws a TypeError here.
 * Record 2 in the tests relies on that.
 */
const initial = ({ nickname }: Colleague) => nickname!.charAt(0)
const BadgeInSetup = defineComponent<{ row: Colleague }>(
  ({ row }) => {
    const text = initial(row)
    return () => h('b', text)
  },
  { props: ['row'] },
)
const BadgeInRender = defineComponent<{ row: Colleague }>(
  ({ row }) =>
    () =>
      h('b', initial(row)),
  { props: ['row'] },
)

// Only in the first case does the slot itself throw. In the others it returns a vnode, and the
// error arises later, in the child's setup or in its render function.
test.each([
  ['its own content', (row: Colleague) => h('b', initial(row))],
  ['a component that cannot be set up', (row: Colleague) => h(BadgeInSetup, { row })],
  ['a component that cannot be drawn', (row: Colleague) => h(BadgeInRender, { row })],
])('a card that fails in %s is left out, and the others follow their records', async (_, content) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const rows = shallowRef<Colleague[]>([{ id: 1, nickname: '白蘅' }, { id: 2 }, { id: 3, nickname: '闻舒' }])
  const list = document.createElement('ul')
  createApp(() => h(CardChunk, { rows: rows.value }, { default: ({ row }: { row: Colleague }) => content(row) })).mount(
    list,
  )
  // The failed card still has its element in the list, but an empty one.
  expect([...list.children].map(({ textContent }) => textContent)).toEqual(['白', '', '闻'])
  expect(reported).toHaveBeenCalledOnce()

  // A `shallowRef` reacts to a new array, not to a push into the old one.
  rows.value = [...rows.value, { id: 4, nickname: '季舟' }]
  await nextTick()
  expect(list.textContent).toBe('白闻季')
})

test('an unreadable record is omitted from the rows', () => {
  expect(rowsFrom([{ id: 1, nickname: '白蘅' }, { id: 2 }, { id: 3, nickname: '闻舒' }], initial)).toEqual(['白', '闻'])
  expect(reported).toHaveBeenCalledOnce()
  expect(rowsFrom(undefined, initial)).toEqual([])
})
