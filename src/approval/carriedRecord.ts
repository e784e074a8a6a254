import { loadedIn, type Linked, type Values } from '@/fields/field'
import type { FieldState } from '@/fields/fieldStates'
import { CHOSEN, COMPANY } from './carriedValues'
import { moduleIn, type ApprovalBusinessData, type ApprovalField } from './records'
import { isMasked, withUnchangedBelow } from './written'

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

/** What a request contains of a record, besides the keys that all have. */
export type Entry = Partial<ApprovalBusinessData> & { data: Values }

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

export const isRelation = ({ field }: FieldState) => field.kind === 'relation'
