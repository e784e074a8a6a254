import { APPROVAL_LIST } from '@/shared/approvals'
import { same, type Code, type NodeId, type ProjectId, type WorkflowId } from '@/shared/codes'
import { moduleOf } from '@/shared/modules'
import { findPath } from '@/shared/modulePaths'
import type { PlannedTask, WorkflowNode } from '@/shared/nodes'
import type { Requester } from './page'
import type { PageParams } from './pages'
import { getColleagues, setPrefs, UNKNOWN_USER } from './prefs'
import type { AjaxRet } from './reply'
import { visibleTask, taskNode, taskParams } from './taskNode'

/** A record's id, or the record as the opener shows it, so that its window can display something at once. */
export type RecordRef = Code | { id: Code }
/** A project has two ids. Its window looks up the missing one. */
interface ProjectRef {
  id?: ProjectId
  workflowId?: WorkflowId
  /** Shown until the project is loaded. */
  workflowName?: string
  /** Starts on the members tab. */
  showParticipator?: boolean
}
/** An approval's id, with its creator if that is a user of another firm; or the approval as lists return it. */
type ApprovalRef = { id: Code; userName?: string } | ApprovalItem
interface ApprovalItem {
  approvalId: Code
  userName?: string
  approvalName?: string
}

/** What `openRecord` accepts, by the `takes` of the record's module. */
export interface Refs {
  id: RecordRef
  record: RecordRef
  row: RecordRef
  data: RecordRef
  project: ProjectRef
  task: NodeId | PlannedTask
  approval: Code | ApprovalRef
}

/** The parameters of the detail windows, by the same key. */
interface Params {
  id: { id: Code }
  record: object
  row: PageParams['common_detail_win']
  data: { data: object }
  project: PageParams['project_detail_win']
  task: PageParams['task_detail_win']
  approval: PageParams['approval_detail_win']
}
type Maybe<T> = T | undefined | Promise<T | undefined>

/**
 * Builds the parameters of a record's window. Returns `undefined` if there is nothing to open; the user has been
 * notified.
 */
export const detailParams: {
  [Takes in keyof Refs]: (page: Requester, ref: Refs[Takes], code: string) => Maybe<Params[Takes]>
} = {
  id(_, record, code) {
    if (typeof record !== 'object') return { id: record }
    const title = Object.entries(record).filter(([field]) => field === moduleOf(code)!.title)
    return { ...Object.fromEntries(title), id: record.id }
  },
  record: whole,
  async row(page, record, code) {
    const row = await whole(page, record, code)
    return row && { row_from_list: row, pageBusinessCode: code }
  },
  async data(page, record, code) {
    const data = await whole(page, record, code)
    return data && { data }
  },
  project(_, project) {
    // The project's to-do tab then shows only this project's items.
    setPrefs('ismytodo', true)
    return project
  },
  async task(page, ref) {
    if (typeof ref !== 'object') {
      const node = await taskNode(page, ref)
      return node && taskParams(node, ref)
    }
    const node = visibleTask(page, ref)
    return node && taskParams(node)
  },
  approval,
}

const BUSY = { busy: true }

async function whole(page: Requester, record: RecordRef, code: string) {
  return typeof record === 'object'
    ? record
    : expectRecord(page, page.ajaxGet<{ id: Code }>(findPath(code, record), {}, BUSY))
}

export function notifyMissing(page: Requester): undefined {
  page.toast('数据不存在，无法打开')
}

/**
 * Returns the reply's data. Returns `undefined` on failure or if the record does not exist; the user has been notified.
 */
export async function expectRecord<T>(page: Requester, request: Promise<AjaxRet<T> | undefined>) {
  const reply = await request
  if (reply && !reply.data) notifyMissing(page)
  return reply?.data || undefined
}

/** Returns a node of a project's plan, or `undefined` if there is none; the user has been notified. */
export async function plannedNode(page: Requester, workflowId?: Code, nodeId?: Code) {
  const workflow = await expectRecord(
    page,
    page.ajaxPostJson<{ links?: { nodes?: WorkflowNode[] }[] }>(
      'Api/workflow/get',
      { id: workflowId, taskParam: null },
      BUSY,
    ),
  )
  const nodes = workflow?.links?.flatMap((link) => link.nodes ?? [])
  return nodes && (nodes.find(({ id }) => same(id, nodeId)) ?? notifyMissing(page))
}

export function colleagueOf(userId?: Code) {
  const { nickname = UNKNOWN_USER, portraitUrl = '' } = getColleagues()[String(userId)] ?? {}
  return { userName: nickname, portraitUrl }
}

interface Approval {
  id: Code
  createUser?: Code
  isExternal?: Code
  approvalName?: string
}

/** "陆知遥提交的样品申请" */
export const approvalTitle = (userName = UNKNOWN_USER, approvalName = '审批') => `${userName}提交的${approvalName}`

async function approval(page: Requester, ref: Code | ApprovalRef) {
  if (typeof ref === 'object' && 'approvalId' in ref) {
    return {
      id: ref.approvalId,
      data: ref,
      pageTitle: approvalTitle(ref.userName, ref.approvalName),
      type: APPROVAL_LIST.waiting,
    }
  }
  const { id, userName = '' } = typeof ref === 'object' ? ref : { id: ref, userName: '' }
  const found = await expectRecord(page, page.ajaxPostForm<Approval>('Api/approval/getApprovalDetails', { id }, BUSY))
  if (!found) return
  const { createUser, isExternal, approvalName } = found
  const creator = same(isExternal, 1) ? { userName, portraitUrl: '' } : colleagueOf(createUser)
  return {
    id,
    data: creator,
    pageTitle: approvalTitle(creator.userName, approvalName),
    type: APPROVAL_LIST.waiting,
  }
}
