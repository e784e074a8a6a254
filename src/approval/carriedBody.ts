/** The records within an approval's form, as requests send them. */
import { loadedIn, type Linked, type Values } from '@/fields/field'
import type { FieldState } from '@/fields/fieldStates'
import { isProject } from '@/fields/links'
import { same } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { CHOSEN, COMPANY, innerAnswers, recordOf } from './carriedValues'
import { RECORDS } from './recordRequests'
import { isLink, moduleIn, type ApprovalBusinessData, type ApprovalDetail, type ApprovalField } from './records'
import { filesIn, isMasked, tagged, valuesOf, withUnchangedBelow } from './written'

/** The parts of a record within the form. */
export interface CarriedRecord {
  raw: ApprovalField
  module: string
  /** Its fields, without those in which the record itself is chosen. */
  inputs: FieldState[]
  /** The values of an existing record without the user's changes. */
  loaded?: Values
  chosen?: Linked
  /** For a contact: the company through which it was chosen. */
  company?: Linked
}

export function carriedIn({ field, value, below }: FieldState): CarriedRecord {
  const raw = field.raw as ApprovalField
  const loaded = loadedIn(value)
  const heldIn = (key: string) => below.find((each) => each.field.key === key)?.value as Linked | undefined
  return {
    raw,
    module: moduleIn(raw),
    inputs: withUnchangedBelow(
      below.filter((each) => each.field.raw && !isMasked(each)),
      loaded,
    ),
    loaded,
    chosen: heldIn(CHOSEN),
    company: heldIn(COMPANY),
  }
}

/** Where a record within the form comes from. */
interface Origin {
  /** The index of the row that contains it, if any. */
  row?: number
  /** The launched approval that an approver changes. A launch has none. */
  approval?: ApprovalDetail
}

/** A record with what the server knows of it. */
export interface KnownRecord extends CarriedRecord, Pick<Origin, 'row'> {
  /** Its values in the launched approval, or in the earlier one that is launched again, with keys and ids. */
  stored: Values
  /** The same record of the launched approval with display texts. */
  entry?: ApprovalBusinessData
}

/** Returns a record of the form as a launch or an approver's change sends it. */
export function recordBody(state: FieldState, origin: Origin = {}): ApprovalBusinessData {
  const { approval } = origin
  const record = knownRecord(carriedIn(state), origin)
  const { raw, module, stored } = record
  const requests = RECORDS[isLink(raw) ? 'link' : 'suite'][isProject(module) ? 'ofProject' : 'ofModule']
  const { about, format, tags, more, wrapped } = (approval ? requests.change : requests.launch)(record)
  const inputs = tags ? tagged(record.inputs, tags) : record.inputs
  const data = {
    // A changed approval keeps the other values of its suites, but not those of its links.
    ...((!approval || !isLink(raw)) && stored),
    ...valuesOf(inputs, { stored, ...format }),
    bizAttachmentVoList: filesIn(inputs),
    ...more,
  }
  return {
    fieldId: String(raw.id),
    businessCode: isLink(raw) ? FIELD_TYPE.link : module,
    ...(approval && { approvalId: String(approval.id), configFieldId: raw.configFieldId }),
    ...about,
    data: wrapped ? wrapped(data) : data,
  }
}

function knownRecord(record: CarriedRecord, { approval, row }: Origin): KnownRecord {
  const { raw, module, chosen } = record
  const isInRow = row !== undefined
  if (!approval) {
    // If the user has chosen another record, the values of the earlier approval do not apply.
    const isSame = raw.mode === 'ADD' || same(raw.earlier?.id, chosen?.id)
    return { ...record, row, stored: (!isInRow && isSame && raw.earlier?.data) || {} }
  }
  const entry = recordOf(approval.businessData, raw.id)
  const old = approval.oldBusinessData?.find(({ configFieldId }) => same(configFieldId, raw.configFieldId))
  // All rows have the same `configFieldId`.
  const known = isLink(raw) || !isInRow ? old : isProject(module) ? entry : undefined
  const stored = known?.data ?? {}
  return { ...record, row, entry, stored: isProject(module) ? innerAnswers(stored) : stored }
}
