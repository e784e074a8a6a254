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
import { http } from '@/kit/requests'
import type { Code, WorkflowId } from '@/shared/codes'
import type { FieldConf } from '@/shared/fieldConf'
import { FOLLOW_UPS } from '@/shared/modules'
import type { Visit } from './visits'
import type { VoiceRecord } from './voice'

/** What somebody has done with a customer, and what comes next. */
export interface FollowUp extends ModuleRecord, Partial<Discussion> {
  createUserName?: string
  createUserPortrait?: string
  createTime?: string
  followUpMethod?: string
  followContent?: string
  followPlan?: string
  customerId?: Code
  customerName?: string
  associatedProjectsId?: WorkflowId | ''
  associatedProjects?: string
  projectList?: { id: Code; projectName?: string; workflowId?: WorkflowId }[]
  /** None or one, of both. */
  bizSignIns?: Visit[]
  voiceRecordList?: VoiceRecord[]
}

export const followUpList = (): RecordList => ({
  code: FOLLOW_UPS,
  word: 'routineFollowUpRecord',
  kinds: [{ name: '跟进记录' }],
  filterPanel: 'mask_filter_list_record',
  add(page) {
    stopSound()
    page.openWin('record_add_win', { pageParam: {} })
  },
})

const CONFIGURED = 'Api/routineFollowUpRecord/queryFieldConf'

/**
 * Tells the fields that the firm has configured. The phone keeps them: a note can be written at once, also where there is no
 * line. `renewed` runs when they turn out to be others by now.
 */
export function knownFields(page: Page, renewed: () => unknown) {
  const key = `followUpFields ${getUserId()}` as const
  const kept = getPrefs(key) || undefined
  let fields = kept

  /** Whether there is news. Who has them already need not hear that the line is gone. */
  async function find() {
    const found = await fieldConfs(
      kept ? http.get<FieldConf[]>(CONFIGURED).then(({ ret }) => ret) : page.ajaxGet(CONFIGURED),
    )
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

/** What the firm lets this person see on a card, by the fields' `tableCode`. Without an answer, the bare card. */
export function useCardLines(page: Page) {
  const lines = shallowRef(new Set<string>())
  const fields = knownFields(page, show)
  async function show() {
    lines.value = new Set(
      (await fields())?.filter((field) => fieldRights(field).isSeen).map(({ tableCode }) => tableCode),
    )
  }
  return { lines, known: show() }
}

/** The filter as the server takes it. */
export function filterBody({ createTime, initiator, customerId, followUpMethod, projectId }: Record<string, unknown>) {
  const list = (keys: unknown) => keys || []
  return {
    condition: { ...(createTime ? { createTime } : {}), initiator: list(initiator) },
    customerIdList: list(customerId),
    followUpMethod: followUpMethod ?? '',
    projectIdList: list(projectId),
  }
}

/** Records with several projects tell the first of them. */
export const withProject = (record: FollowUp): FollowUp => {
  const [project] = record.projectList ?? []
  return record.associatedProjectsId || !project
    ? record
    : { ...record, associatedProjectsId: project.workflowId, associatedProjects: project.projectName }
}
