import { FIELD_TYPE, GROUP_TYPE, kindOf, type FieldConf } from '@/shared/fieldConf'
import { same } from '@/shared/codes'
import { valueShow, valueSonShow, type TableRow } from './cells'

/** Four characters and padding. */
export const minFiledWidth = 72

/** A column of cells. The columns of a group share the width of the group's field. */
export interface Column {
  field: FieldConf
  name: string
  look?: 'title' | 'number'
  /** The distance from the table's left edge. */
  left: number
  width: number
  /** The position and width as a style. */
  position: string
  text: (row: TableRow) => string
  /** Whether a heading above this column names its group. */
  isGrouped: boolean
  /** That heading, at the first column of the group. */
  group?: { name: string; width: number }
}

/** Fields that provide only the names for the columns of groups, and move with them. */
export const SITE_FIELDS = ['startTime', 'stayTime', 'finishTime']

export const isColumn = ({ isShowField, ifShow, formCode }: FieldConf) =>
  same(isShowField, 1) && same(ifShow, 1) && !SITE_FIELDS.includes(formCode)

/** The fields in the user's order. */
export const inOwnOrder = (fields: FieldConf[]) =>
  fields.toSorted((a, b) => Number(a.appShowSort ?? 0) - Number(b.appShowSort ?? 0))

/** The kinds of fields that contain a group of fields. */
const GROUPS: string[] = [FIELD_TYPE.options, GROUP_TYPE.columns]
const sonsOf = ({ fieldType, sonFields }: FieldConf) =>
  GROUPS.includes(String(fieldType)) && sonFields?.length ? sonFields : undefined

/** The heading of a group's column: its own name, or that of the site field that it repeats. */
function valueSonTabShow(son: FieldConf, fields: FieldConf[]) {
  const field = fields.find(({ fieldId }) => same(fieldId, son.fieldId))
  return son.fieldName || (field ? field.fieldName + (field.tableCode === 'stayTime' ? '（天）' : '') : '')
}

export function columnsOf(fields: FieldConf[], titlecode?: string): Column[] {
  let end = 0
  function column(field: FieldConf, shown: FieldConf, name: string, width: number, text: Column['text']): Column {
    const left = end
    end += width
    const isTitle = !!titlecode && shown.tableCode === titlecode
    const isNumber = kindOf(shown) === 'number' || same(shown.ifMicrometer, 1)
    // The title column stays in the normal flow, so that it can be sticky.
    const position = `${isTitle ? 'margin-left' : 'left'}: ${left}px; width: ${width}px`
    const look = isTitle ? 'title' : isNumber ? 'number' : undefined
    return { field, name, look, left, width, position, text, isGrouped: shown !== field }
  }

  return fields.filter(isColumn).flatMap((field) => {
    const sons = sonsOf(field)
    if (!sons)
      return column(field, field, field.fieldName, Number(field.appFieldWidth) || minFiledWidth, (row) =>
        valueShow(row, field),
      )
    const width = Number(field.appFieldWidth) / sons.length || minFiledWidth
    const columns = sons.map((son) =>
      column(
        field,
        son,
        valueSonTabShow(son, fields),
        width,
        son.tableCode ? (row) => valueShow(row, son) : (row) => valueSonShow(row, field, son),
      ),
    )
    columns[0].group = { name: field.fieldName, width: width * sons.length }
    return columns
  })
}

/** Returns the fields with a new width for one of a field's columns. */
export const withWidth = (fields: FieldConf[], resized: FieldConf, width: number) =>
  fields.map((field) =>
    field === resized ? { ...field, appFieldWidth: Math.round(width) * (sonsOf(field)?.length ?? 1) } : field,
  )
