import type { Column } from './columns'

/** Two lines of text and padding. */
export const ROW_HEIGHT = 56

/** The rows rendered beyond the view in the scrolling direction, so that a fast swipe shows no gaps. */
const ROWS_AHEAD = 8
const WIDTH_AHEAD = 60
/** Columns are exchanged in steps of this many px, because each exchange updates every row. */
const STEP = 120

/** The visible part of the table. */
export interface Viewport {
  top: number
  left: number
  width: number
  height: number
  /** The user last scrolled up. */
  up: boolean
}

/** Returns the range of rows to render. */
export function rowsToDraw({ top, height, up }: Viewport, count: number) {
  const inSight = Math.floor(top / ROW_HEIGHT)
  const first = Math.max(0, inSight - (up ? ROWS_AHEAD : 1))
  const end = Math.min(count, inSight + Math.ceil(height / ROW_HEIGHT) + (up ? 1 : ROWS_AHEAD))
  return Array.from({ length: Math.max(0, end - first) }, (_, i) => first + i)
}

/** Returns the columns to render. The title column is always among them. */
export function columnsToDraw({ left, width }: Viewport, columns: Column[]) {
  const from = Math.floor(left / STEP) * STEP - WIDTH_AHEAD
  const to = from + width + STEP + 2 * WIDTH_AHEAD
  return columns.filter((column) => column.look === 'title' || (column.left < to && column.left + column.width > from))
}
