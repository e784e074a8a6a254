import type { Page } from '@/kit/page'
import { same } from '@/shared/codes'
import type { KindName } from './kinds'
import type { Profile, ProfileName } from './profiles'
import type { ChildField } from './record'

/** A field as its control gets it. Kind, family and record stay the same for as long as the control lives. */
export interface Field {
  kind: KindName
  family: ProfileName
  profile: Profile
  record: ChildField
  label: string
  /** Stands in the field while it is empty. */
  hint: string
  required: boolean
  readonly: boolean
  error?: string
}

/** The way an approval takes may depend on a field: its pages hear when the value has changed. */
export function tellCondition(page: Page, { kind, profile, record }: Field) {
  if (profile.tellsCondition.includes(kind) && same(record.isRelCondition, 1)) page.sendEvent('update_flows_by_relCondition', record)
}
