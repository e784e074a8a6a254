import type { Column } from './columns'

/** Two lines of text and the room around them. */
export const ROW_HEIGHT = 56

/** Rows that are drawn ahead of a stroke, so that it never outruns them. */
const ROWS_AHEAD = 8
const COLUMNS_AHEAD = 160

/** The part of the table that is in sight. */
export interface Sight {
  top: number
  left: number
  width: number
  height: number
  /** The rows were last moved towards their beginning. */
  up: boolean
}

/** The places of the rows to draw: all others cost nothing. */
export function rowsToDraw({ top, height, up }: Sight, count: number) {
  const first = Math.max(0, Math.floor(top / ROW_HEIGHT) - (up ? ROWS_AHEAD : 1))
  const end = Math.min(count, Math.ceil((top + height) / ROW_HEIGHT) + (up ? 1 : ROWS_AHEAD))
  return Array.from({ length: Math.max(0, end - first) }, (_, i) => first + i)
}

/** The title is always in sight. */
export const columnsToDraw = ({ left, width }: Sight, columns: Column[]) => columns.filter((column) =>
  column.isTitle || (column.left < left + width + COLUMNS_AHEAD && column.left + column.width > left - COLUMNS_AHEAD))
