import type { Column } from './columns'

/** Two lines of text and the room around them. */
export const ROW_HEIGHT = 56

/** What is drawn beyond the view, ahead of a stroke, so that it never outruns the drawing. */
const ROWS_AHEAD = 8
const WIDTH_AHEAD = 60
/** Sideways, columns are exchanged in steps: each exchange touches every row. */
const STEP = 120

/** The part of the table that is in sight. */
export interface Viewport {
  top: number
  left: number
  width: number
  height: number
  /** The rows were last moved towards their beginning. */
  up: boolean
}

/** The places of the rows to draw: all others cost nothing. */
export function rowsToDraw({ top, height, up }: Viewport, count: number) {
  const inSight = Math.floor(top / ROW_HEIGHT)
  const first = Math.max(0, inSight - (up ? ROWS_AHEAD : 1))
  const end = Math.min(count, inSight + Math.ceil(height / ROW_HEIGHT) + (up ? 1 : ROWS_AHEAD))
  return Array.from({ length: Math.max(0, end - first) }, (_, i) => first + i)
}

/** The title is always in sight. */
export function columnsToDraw({ left, width }: Viewport, columns: Column[]) {
  const from = Math.floor(left / STEP) * STEP - WIDTH_AHEAD
  const to = from + width + STEP + 2 * WIDTH_AHEAD
  return columns.filter((column) => column.look === 'title' || (column.left < to && column.left + column.width > from))
}
