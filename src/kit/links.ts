import { toast } from '@/host/dialogs'
import { same, type Code } from '@/shared/codes'
import { APPROVALS, PROJECTS, type BusinessCode } from '@/shared/modules'
import type { PlannedLaunch, WorkflowNode } from '@/shared/nodes'
import { taskNode, taskParams } from './openTask'
import type { Page } from './page'
import { getColleagues, getUserInfo, setPrefs } from './prefs'
import { api, type AjaxRet } from './requests'

/** A link to a record. From a notice or another app every value is a text. */
export interface LinkAtParam {
  /** Whom the link is meant for: nobody else can follow it. */
  userId: Code
  /** 0 task, 1 approval, 2 record of a module, 3 approval point of a task, 4 of a launch node, 5 people of a project, 6 project. */
  type: Code
  /** The task's node or the approval, types 0 and 1. */
  id?: Code
  /** The template of an approval that is still to be launched, type 1. */
  approvalConfigId?: Code
  /** Type 2, with the record's id. */
  businessCode?: BusinessCode
  businessIdStr?: Code
  orderNumber?: string
  /** Who launched an approval of another firm. */
  userName?: string
  /** Types 3 to 6. */
  taskId?: Code
  componentId?: Code
  pointId?: Code
  workflowId?: Code
  relId?: Code
}

interface Approval { id: Code; createUser: Code; isExternal?: string; approvalName: string; status: string; approvalNumber: string }

/** What asks the server and tells its failures. */
export type Server = Pick<Page, 'ajaxGet' | 'ajaxPostForm' | 'ajaxPostJson' | 'toast'>

interface Target {
  /** The module whose menu right it takes. */
  gate: BusinessCode
  win: string
  /**
   * What the window is opened with; nothing when there is nothing to open, and the person has been told.
   * The link's `id` is the record's, whatever its type.
   */
  params: (link: LinkAtParam, server: Server) => unknown
}

const BUSY = { busy: true }

const byId = (gate: BusinessCode, win: string): Target => ({ gate, win, params: ({ id }) => ({ id }) })

/** For windows that show the record they are given. */
const whole = (gate: BusinessCode, win: string, path: (id?: Code) => string, params = (record: object): object => record): Target => ({
  gate,
  win,
  async params({ id }, server) {
    const record = await existing(server.ajaxGet<object>(path(id), {}, BUSY))
    return record && params(record)
  },
})

const task: Target = {
  gate: PROJECTS,
  win: 'task_detail_win',
  async params({ id }, server) {
    const node = await taskNode(server, id)
    return node && taskParams(node, id)
  },
}
const approval: Target = { gate: APPROVALS, win: 'approval_detail_win', params: approvalParams }
const project = (showParticipator: boolean): Target => ({
  gate: PROJECTS,
  win: 'project_detail_win',
  params({ relId, workflowId }) {
    // The project's to-do tab then shows what belongs to the project.
    setPrefs('ismytodo', true)
    return { id: relId, workflowId, showParticipator }
  },
})

/** An approval that a project wants launched. */
const launch: Target = {
  gate: PROJECTS,
  win: 'approval_add_win',
  params: ({ approvalConfigId }, server) => asData(server.ajaxPostForm('Api/approval/addApproval', { id: approvalConfigId }, BUSY)),
}

/** Where links lead, by their type … */
const types: Record<number, Target | undefined> = {
  0: task,
  1: approval,
  3: { gate: PROJECTS, win: 'project_form_win', params: taskPointParams },
  4: { gate: PROJECTS, win: 'project_form_win', params: launchPointParams },
  5: project(true),
  6: project(false),
}

/** … and those of type 2 by their module. */
const modules: Record<number, Target | undefined> = {
  1002: byId('1002', 'need_detail_win'),
  1003: byId('1003', 'customer_detail_win'),
  1005: whole('1005', 'bug_detail_win', (id) => api`Api/bugList/${id}/findBugList`, (row) => ({ row_from_list: row, pageBusinessCode: '1005' })),
  1006: byId('1006', 'wiki_detail_win'),
  1007: byId('1007', 'product_detail_win'),
  1010: byId('1010', 'report_detail_win'),
  1011: task,
  1012: whole('1012', 'record_detail_win', (id) => api`Api/routineFollowUpRecord/${id}/findBizRoutineFollowUpRecord`),
  1013: whole('1013', 'linkman_detail_win', (id) => api`Api/linkman/${id}/find?isAll=1`),
  1021: approval,
  1025: {
    gate: '1025',
    win: 'order_detail_win',
    params: ({ id, orderNumber }, server) => asData(server.ajaxPostJson('Api/ordermanagementInfo/queryOrderDetail', { id, orderNumber }, BUSY)),
  },
}

export function targetOf({ type, approvalConfigId, businessCode }: LinkAtParam) {
  if (same(type, 2)) return modules[Number(businessCode)]
  return same(type, 1) && approvalConfigId ? launch : types[Number(type)]
}

const gone = () => toast('数据不存在，无法打开')

/** What was asked for; nothing when there is none, and the person has been told. */
async function existing<T>(asked: Promise<AjaxRet<T> | undefined>) {
  const reply = await asked
  if (reply && !reply.data) gone()
  return reply?.data || undefined
}
async function asData(asked: Promise<AjaxRet | undefined>) {
  const data = await existing(asked)
  return data && { data }
}

function personOf(userId?: Code) {
  const { nickname = '未知用户', portraitUrl = '' } = getColleagues()[String(userId)] ?? {}
  return { userName: nickname, portraitUrl }
}

async function approvalParams({ id, userName = '' }: LinkAtParam, server: Server) {
  const found = await existing(server.ajaxPostForm<Approval>('Api/approval/getApprovalDetails', { id }, BUSY))
  if (!found) return
  const { createUser, isExternal, approvalName, status, approvalNumber } = found
  const creator = same(isExternal, 1) ? { userName, portraitUrl: '' } : personOf(createUser)
  return {
    id,
    data: { ...creator, statusName: `${getUserInfo()?.nickname ?? ''}审批中`, status, approvalId: found.id, approvalNumber },
    pageTitle: `${creator.userName}提交的${approvalName}`,
    type: 0,
    pushWinName: 'root',
  }
}

async function taskPointParams({ taskId, pointId }: LinkAtParam, server: Server) {
  const node = await taskNode(server, taskId)
  return node && pointParams(node, pointId, node.taskExecutor, '执行者', `执行的${node.taskContent}`)
}

async function launchPointParams({ workflowId, componentId, pointId }: LinkAtParam, server: Server) {
  const asked = server.ajaxPostJson<{ links?: { nodes?: PlannedLaunch[] }[] }>('Api/workflow/get', { id: workflowId, taskParam: null }, BUSY)
  const workflow = await existing(asked)
  if (!workflow) return
  const node = workflow.links?.flatMap(({ nodes }) => nodes ?? []).find(({ id }) => same(id, componentId))
  return node ? pointParams(node, pointId, node.starterId, '发起人', `发起的${node.nodeName}`) : gone()
}

function pointParams({ workflowId, workflowRelId, points }: WorkflowNode, pointId: Code | undefined, userId: Code | undefined, statusName: string, title: string) {
  const point = points?.find(({ id }) => same(id, pointId))
  if (!point) return gone()
  const person = personOf(userId)
  return {
    id: workflowId,
    pid: point.id,
    headerData: { ...person, statusName },
    pageTitle: person.userName + title,
    data: JSON.stringify(Object.fromEntries((point.authorities ?? []).map(({ fieldId, authority }) => [fieldId, authority]))),
    target: { data: { workflowRelId, businessId: point.id } },
    currentPoints: point,
  }
}
