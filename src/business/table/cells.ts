import { dateText, localTime, type ServerTime } from '@/shared/dates'
import { rounded } from '@/shared/decimals'
import { kindOf, type FieldConf, type KindName } from '@/shared/fieldConf'
import { formatNum } from '@/shared/numbers'
import { isBlank } from '@/shared/text'
import { addressText } from '@/fields/address'
import { isAttached } from '@/fields/kinds'
import { knownOptions, listedOption, optionTexts } from '@/fields/options'
import { attachmentsOf, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { SHOW_TYPES } from '@/shared/dictionaries'
import { PROGRESS_FIELD, SITE_FIELD } from '@/shared/fieldIds'
import { getLine } from '@/shared/markup'
import { MASK } from '@/shared/masks'

/** A record of a list. Values are stored under the `tableCode` of their field. */
export interface TableRow {
  id: Code
  /** A task's colour, or asterisks if the user may not see the task. */
  labelColor?: Code
  bizAttachmentList?: BizAttachment[]
  fabSiteDetailList?: SiteDetail[]
}
const valueOf = (row: TableRow, tableCode: string) => (row as unknown as Record<string, unknown>)[tableCode]

/** The progress of a batch at one site. */
interface SiteDetail {
  siteNameTableCode?: string
  startTime?: ServerTime
  stayTime?: Code
  finishTime?: ServerTime
}

const isMasked = ({ labelColor }: TableRow) => labelColor === MASK

/** The values of a masked task that the server returns unmasked. */
const UNMASKED = ['alarmNum', 'overtimeNum', 'commentList']

/** The progress columns of the packaging tables. */
const PROGRESS: string[] = Object.values(PROGRESS_FIELD)

type CellText = (value: unknown, field: FieldConf, row: TableRow) => string

/**
 * Formats a share as a percentage of at most four characters: 0.2468 is 24.6%. Rounding first compensates for binary
 * fractions such as 0.07.
 */
function percentage(part: unknown) {
  const text = String(Number((Number(part) * 100).toPrecision(12)))
  const [whole] = text.split('.')
  return `${Number(text.slice(0, Math.max(4, whole.length)))}%`
}

/** Fields with special formats. */
const BY_CODE: Record<string, CellText | undefined> = {
  showType: (value) => SHOW_TYPES[Number(value)] ?? '',
  deliveredProportion: percentage,
}

const attached =
  (noun: string): CellText =>
  (_, { formCode }, row) => {
    const found = attachmentsOf(row.bizAttachmentList, formCode)
    return found.length === 1 ? found[0].showName || found[0].dicValue || '' : `共${found.length}${noun}`
  }

const PRICES = ['单价', '价格']

/** User text may contain markup from the desktop app's editor, or text that only looks like markup. */
const userText: CellText = (value, ...more) =>
  typeof value === 'number' ? plain(value, ...more) : getLine(String(value))
const plain: CellText = (value, { ifMicrometer, fieldName }) => {
  if (typeof value !== 'number') return String(value)
  if (!same(ifMicrometer, 1)) return String(value)
  const size = Number(rounded(Math.abs(value), PRICES.includes(fieldName) ? 4 : 2))
  return formatNum(value < 0 ? -size : size)
}

const chosen: CellText = (value, field) => optionTexts(value, knownOptions(field), listedOption)

const BY_KIND: Record<KindName, CellText> = {
  text: userText,
  lines: userText,
  number: plain,
  switch: plain,
  answer: plain,
  link: plain,
  files: attached('个附件'),
  images: attached('张图片'),
  option: chosen,
  options: chosen,
  date: (value, { format }) => dateText(value as ServerTime, format || 'yyyy-MM-dd'),
  relation: (value, { tableCode }, row) => String(valueOf(row, `${tableCode}Name`) || value),
  // The last part of a stored address is its region's code.
  address: (value) => String(value).split(',').slice(0, -1).join('') || addressText(value),
}

/** Returns the text of a cell. */
export function valueShow(row: TableRow, field: FieldConf) {
  const value = valueOf(row, field.tableCode)
  const kind = kindOf(field)
  const hasFiles = isAttached(kind)
  if (value === MASK || (isMasked(row) && (hasFiles || UNMASKED.includes(field.tableCode)))) return MASK
  if (PROGRESS.includes(String(field.fieldId))) return `${value || 0}%`
  if (isBlank(value) && !hasFiles) return ''
  const text = BY_CODE[field.formCode] ?? BY_KIND[kind ?? 'text']
  return text(value, field, row)
}

const SITE_VALUES: Record<string, ((site?: SiteDetail) => unknown) | undefined> = {
  [SITE_FIELD.startTime]: (site) => localTime(site?.startTime),
  [SITE_FIELD.stayTime]: (site) => site?.stayTime || '0',
  [SITE_FIELD.finishTime]: (site) => localTime(site?.finishTime),
}

/** Returns the text of a cell with a batch's time at one site. */
export function valueSonShow({ fabSiteDetailList }: TableRow, group: FieldConf, son: FieldConf) {
  const site = fabSiteDetailList?.findLast(({ siteNameTableCode }) => siteNameTableCode === group.tableCode)
  return String(SITE_VALUES[son.fieldId]?.(site) || '')
}

const LABEL_COLOURS = [
  '#ccc',
  'cornflowerblue',
  'rgb(23, 193, 163)',
  'darkcyan',
  '#a869e2',
  'rgb(248, 156, 36)',
  'rgb(241, 89, 89)',
  '#3c9bb1',
]

/** Returns the dot in the column of label colours. */
export const labelDot = (row: TableRow) =>
  isMasked(row) ? undefined : (LABEL_COLOURS[Number(row.labelColor)] ?? LABEL_COLOURS[0])
