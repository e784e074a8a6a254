import { addressText } from '@/fields/address'
import { isAttached } from '@/fields/kinds'
import { knownOptions, optionText, optionTexts } from '@/fields/options'
import { fieldRights } from '@/kit/fieldRights'
import { formatDate } from '@/shared/dates'
import { rounded } from '@/shared/decimals'
import { kindOf, sort, type FieldConf, type KindName } from '@/shared/fieldConf'
import { attachmentsOf, type BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { CONTACTS, CUSTOMERS, FOLLOW_UPS, PARTNERS, PRODUCTS } from '@/shared/modules'
import { isNumber } from '@/shared/numbers'
import { isBlank, isPhone, isWholePhone } from '@/shared/text'
import type { ModuleRecord } from './record'

/** What sets the details of one module apart from the others. */
interface Details {
  /** The code of a field that only lists show. */
  leavesOut?: string
  withoutFiles?: boolean
  /** A field for files that holds none says nothing. */
  leavesBlank?: boolean
  /** Fields in frequent use stand with the required ones, ahead of others of the same place. */
  frequentFirst?: boolean
  /** The fields keep the server's order, behind the required ones, whatever places the firm gave them. */
  inGivenOrder?: boolean
  marksRequired?: boolean
  /** Dates show no time of day. */
  wholeDays?: boolean
  /** A number shows all the decimals that its field has. */
  allDecimals?: boolean
  neverDials?: boolean
  /** What its form asks for and nothing else, each field in its place there, files too. */
  likeItsForm?: boolean
}

const DETAILS: Record<string, Details | undefined> = {
  [CUSTOMERS]: {
    leavesOut: 'noFollowUpDayNum',
    leavesBlank: true,
    frequentFirst: true,
    marksRequired: true,
    wholeDays: true,
  },
  [PARTNERS]: { neverDials: true },
  [PRODUCTS]: { allDecimals: true },
  [FOLLOW_UPS]: { likeItsForm: true, marksRequired: true, wholeDays: true },
  [CONTACTS]: { withoutFiles: true, inGivenOrder: true },
}

/** A field of a record, ready to be read. */
interface DetailRow {
  field: FieldConf
  marked: boolean
  text: string
  /** A tap on the text calls it. */
  dials: boolean
  /** A region that only the server may know by name. */
  regionCode?: string
  /** What a field for files or pictures holds, in the order of the server. */
  files?: BizAttachment[]
}

/** Stands for a value that is not there. */
export const NOTHING = '无'

/** What the signed-in user may read of a record: written fields by their places, files and pictures behind them. */
export function detailRows(code: string, fields: FieldConf[], record: ModuleRecord): DetailRow[] {
  const details = DETAILS[code] ?? {}
  const shown = fields.filter(
    (field) =>
      same(field.ifEnabled, 1) &&
      same(details.likeItsForm ? field.isAllowCustom : field.isDetailField, 1) &&
      field.fieldCode !== details.leavesOut &&
      fieldRights(field).isSeen,
  )

  const leads = ({ ifRequired, ifFrequentlyUsed }: FieldConf) =>
    same(ifRequired, 1) || (!!details.frequentFirst && same(ifFrequentlyUsed, 1))
  const written = shown
    .filter((field) => !isAttached(kindOf(field)))
    .sort((a, b) => Number(leads(b)) - Number(leads(a)))
  if (!details.inGivenOrder) written.sort(sort)
  const attached = details.withoutFiles
    ? []
    : shown.filter((field) => isAttached(kindOf(field))).sort((a, b) => sort(b, a))

  const rows = [
    ...written.map((field) => writtenRow(details, field, record[field.tableCode])),
    ...attached.map((field) => ({
      field,
      marked: false,
      dials: false,
      text: details.leavesBlank ? '' : NOTHING,
      files: attachmentsOf(record.bizAttachmentList, field.formCode),
    })),
  ]
  return details.likeItsForm ? rows.sort((a, b) => sort(a.field, b.field)) : rows
}

const asKept = (value: unknown) => String(value)

const TEXTS: Record<KindName, (value: unknown, field: FieldConf, details: Details) => string> = {
  text: asKept,
  lines: asKept,
  relation: asKept,
  answer: asKept,
  link: asKept,
  // These stand in rows of their own.
  files: asKept,
  images: asKept,
  option: (value, field) => optionText(value, knownOptions(field)),
  options: (value, field) => optionTexts(value, knownOptions(field)),
  address: addressText,
  // Some records are told with "是" and "否" already.
  switch: (value) => (same(value, 1) ? '是' : same(value, 0) ? '否' : String(value)),
  date: (value, _, { wholeDays }) => (wholeDays ? formatDate(String(value)) : String(value)),
  number: (value, { decimalPointNum: places }, { allDecimals }) =>
    allDecimals && places != null && isNumber(String(value)) ? rounded(value, places) : String(value),
}

function writtenRow(details: Details, field: FieldConf, value: unknown): DetailRow {
  const kind = kindOf(field) ?? 'text'
  const text = isBlank(value) ? '' : TEXTS[kind](value, field, details)
  return {
    field,
    marked: !!details.marksRequired && same(field.ifRequired, 1),
    text: text || NOTHING,
    dials:
      !details.neverDials && (field.formCode === 'phone' ? isPhone(text) : kind === 'number' && isWholePhone(text)),
    regionCode: kind === 'address' && !text && !isBlank(value) ? String(value) : undefined,
  }
}
