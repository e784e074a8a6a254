/** The distance in pixels, by mouse wheel or trackpad, that moves a picker's column by one item. */
const STEP = 40

const columnsOf = (picker: HTMLElement) => [...picker.querySelectorAll('.van-picker-column')]
const chosenIn = (column?: Element | null) =>
  column?.querySelector<HTMLElement>('.van-picker-column__item--selected') ?? undefined

function move(column: Element, steps: number) {
  const chosen = chosenIn(column)
  const next = steps > 0 ? chosen?.nextElementSibling : chosen?.previousElementSibling
  if (!(next instanceof HTMLElement)) return
  next.click()
  if (column.contains(document.activeElement)) next.focus({ preventScroll: true })
}

/**
 * `v-turnable` adds mouse wheel and keyboard support to pickers, which only support touch themselves: arrow keys move
 * the columns, Enter confirms.
 */
export const vTurnable = {
  mounted(picker: HTMLElement) {
    let moved = 0
    picker.addEventListener('wheel', (event) => {
      const column = (event.target as Element).closest('.van-picker-column')
      if (!column) return
      event.preventDefault()
      moved += event.deltaMode ? event.deltaY * STEP : event.deltaY
      if (Math.abs(moved) < STEP) return
      move(column, moved)
      moved = 0
    })

    picker.addEventListener('keydown', (event) => {
      const columns = columnsOf(picker)
      const at = columns.findIndex((column) => column.contains(event.target as Element))
      if (at < 0) return
      const keys: Record<string, () => void> = {
        ArrowUp: () => move(columns[at], -1),
        ArrowDown: () => move(columns[at], 1),
        ArrowLeft: () => chosenIn(columns[at - 1])?.focus(),
        ArrowRight: () => chosenIn(columns[at + 1])?.focus(),
        Enter: () => picker.querySelector<HTMLElement>('.van-picker__confirm')?.click(),
      }
      if (!keys[event.key]) return
      event.preventDefault()
      keys[event.key]()
    })

    // If the picker was opened by keyboard, the element around it has received the focus first.
    requestAnimationFrame(() => {
      const { activeElement, body } = document
      if (activeElement !== body && activeElement?.contains(picker))
        chosenIn(columnsOf(picker)[0])?.focus({ preventScroll: true })
    })
  },
}
