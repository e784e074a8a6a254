import { shallowRef } from 'vue'
import type { Discussion } from '@/business/comments/comments'
import type { RecordList } from '@/business/list/recordLists'
import type { ModuleRecord } from '@/business/record'
import { stopSound } from '@/host/sound'
import { isSameValue } from '@/fields/kinds'
import { fieldConfs } from '@/kit/fieldConfs'
import { fieldRights } from '@/kit/fieldRights'
import type { Page } from '@/kit/page'
import { getPrefs, getUserId, setPrefs } from '@/kit/prefs'
import { same, type Code, type WorkflowId } from '@/shared/codes'
import { GROUP_TYPE, type FieldConf } from '@/shared/fieldConf'
import { FOLLOW_UPS } from '@/shared/modules'
import type { Visit } from './visits'
import type { VoiceRecord } from './voice'
import type { ServerTime } from '@/shared/dates'

/** A follow-up: what was done with a customer, and the next steps. */
export interface FollowUp extends ModuleRecord, Partial<Discussion> {
  createUserName?: string
  createUserPortrait?: string
  createTime?: ServerTime
  followUpMethod?: string
  followContent?: string
  followPlan?: string
  customerId?: Code
  customerName?: string
  associatedProjectsId?: WorkflowId | ''
  associatedProjects?: string
  projectList?: { id: Code; projectName?: string; workflowId?: WorkflowId }[]
  /** Both contain at most one entry. */
  bizSignIns?: Visit[]
  voiceRecordList?: VoiceRecord[]
}

export const followUpList = (): RecordList => ({
  code: FOLLOW_UPS,
  apiName: 'routineFollowUpRecord',
  kinds: [{ name: '跟进记录' }],
  filterPanel: 'mask_filter_list_record',
  add(page) {
    stopSound()
    page.openWin('record_add_win', { pageParam: {} })
  },
})

const CONFIGURED = 'Api/routineFollowUpRecord/queryFieldConf'

/** The visit is recognised by its type, since its code may differ between firms. Requests call it `signinId`. */
const withVisit = (field: FieldConf): FieldConf =>
  same(field.fieldType, GROUP_TYPE.visit) ? { ...field, formCode: 'signinId' } : field

/**
 * Returns the configured fields of follow-ups. They are stored on the phone, so that a follow-up can be written
 * offline. `renewed` runs if the server's fields differ.
 */
export function knownFields(page: Page, renewed: () => unknown) {
  const key = `followUpFields ${getUserId()}` as const
  const kept = getPrefs(key) || undefined
  let fields = kept

  /** Returns whether the fields have changed. If stored ones exist, a failure is ignored. */
  async function find() {
    const confs = await fieldConfs(page, CONFIGURED, {}, { silent: !!kept })
    const found = confs?.map(withVisit)
    if (!found || isSameValue(fields, found)) return
    fields = found
    setPrefs(key, fields)
    return true
  }
  if (kept) find().then((isNews) => isNews && renewed())

  return async () => {
    if (!fields) await find()
    return fields
  }
}

/** Returns the `tableCode` of the fields that the user may see on a card; none until loaded. */
export function useCardLines(page: Page) {
  const lines = shallowRef(new Set<string>())
  const fields = knownFields(page, show)
  async function show() {
    lines.value = new Set(
      (await fields())?.filter((field) => fieldRights(field).isVisible).map(({ tableCode }) => tableCode),
    )
  }
  return { lines, known: show() }
}

/** Converts the filter to the server's format. */
export function filterBody({ createTime, initiator, customerId, followUpMethod, projectId }: Record<string, unknown>) {
  const list = (keys: unknown) => keys || []
  return {
    condition: { ...(createTime ? { createTime } : {}), initiator: list(initiator) },
    customerIdList: list(customerId),
    followUpMethod: followUpMethod ?? '',
    projectIdList: list(projectId),
  }
}

/** A record with several projects shows the first one. */
export const withProject = (record: FollowUp): FollowUp => {
  const [project] = record.projectList ?? []
  return record.associatedProjectsId || !project
    ? record
    : { ...record, associatedProjectsId: project.workflowId, associatedProjects: project.projectName }
}
