import { addressText } from '@/fields/address'
import { isAttached } from '@/fields/kinds'
import { knownOptions, listedOption, optionFor, optionTexts } from '@/fields/options'
import { fieldRights } from '@/kit/fieldRights'
import { formatDate, localTime, type ServerTime } from '@/shared/dates'
import { rounded } from '@/shared/decimals'
import { kindOf, sort, type FieldConf, type KindName } from '@/shared/fieldConf'
import { attachmentsOf, type BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { CONTACTS, CUSTOMERS, FOLLOW_UPS, PARTNERS, PRODUCTS } from '@/shared/modules'
import { isNumber } from '@/shared/numbers'
import { isBlank } from '@/shared/text'
import { isPhone, isWholePhone } from '@/shared/phones'
import type { ModuleRecord } from './record'

/** How the details of a module differ from the others. */
interface Details {
  /** The code of a field that is shown only in lists. */
  leavesOut?: string
  withoutFiles?: boolean
  /** Hide file fields without files. */
  leavesBlank?: boolean
  /** Show frequently used fields together with the required ones, before others of the same position. */
  frequentFirst?: boolean
  /** Keep the server's order after the required fields, regardless of configured positions. */
  inGivenOrder?: boolean
  marksRequired?: boolean
  /** Show dates without the time of day. */
  wholeDays?: boolean
  /** Show numbers with all decimals of their field. */
  allDecimals?: boolean
  neverDials?: boolean
  /** Show exactly the fields of the form, including files, in the form's order. */
  likeItsForm?: boolean
}

/** The settings for the details of one record, see `detailRows`. */
interface ShownDetails extends Details {
  hasKeys: boolean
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

/** A field of a record, ready to be displayed. */
interface DetailRow {
  field: FieldConf
  marked: boolean
  text: string
  /** A tap on the text dials it. */
  dials: boolean
  /** A region whose name may have to be loaded. */
  regionCode?: string
  /** The files or pictures of a field, in the server's order. */
  files?: BizAttachment[]
}

/** Shown in place of a missing value. */
export const NOTHING = '无'

/**
 * Returns the fields that the current user may read: filled-in fields by position, then files and pictures. `hasKeys`
 * means that the record contains the keys of options. Otherwise, it contains their texts, as in lists.
 */
export function detailRows(code: string, fields: FieldConf[], record: ModuleRecord, hasKeys = false): DetailRow[] {
  const details = { ...DETAILS[code], hasKeys }
  const shown = fields.filter(
    (field) =>
      same(field.ifEnabled, 1) &&
      same(details.likeItsForm ? field.isAllowCustom : field.isDetailField, 1) &&
      field.fieldCode !== details.leavesOut &&
      fieldRights(field).isVisible,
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

type DetailText = (value: unknown, field: FieldConf, details: ShownDetails) => string

/** Where texts have a code of their own, they are sent beside the keys. */
const chosen: DetailText = (value, field, { hasKeys }) =>
  optionTexts(value, knownOptions(field), hasKeys && field.tableCode === field.formCode ? optionFor : listedOption)

const TEXTS: Record<KindName, DetailText> = {
  text: asKept,
  lines: asKept,
  relation: asKept,
  answer: asKept,
  link: asKept,
  // These have rows of their own.
  files: asKept,
  images: asKept,
  option: chosen,
  options: chosen,
  address: addressText,
  // Some operations return "是" and "否" instead of a code.
  switch: (value) => (same(value, 1) ? '是' : same(value, 0) ? '否' : String(value)),
  date: (value, _, { wholeDays }) => (wholeDays ? formatDate : localTime)(value as ServerTime),
  number: (value, { decimalPointNum: places }, { allDecimals }) =>
    allDecimals && places !== undefined && isNumber(String(value)) ? rounded(value, places) : String(value),
}

function writtenRow(details: ShownDetails, field: FieldConf, value: unknown): DetailRow {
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
