/*
 * Turns a link into the window to open and its parameters, without opening it. `linkTarget` picks
 * a finder by the link's type, while `sharedTarget` starts from the module that a share type
 * stands for. Records go through `recordWindow`; approval points and planned approvals load their
 * own parameters once the projects module is found open. A result of `undefined` tells the caller
 * to open nothing.
 */
import { entryOf, same, type Code } from '@/shared/codes'
import { LINK_TYPE, type LinkType } from '@/shared/messages'
import { APPROVALS, moduleOf, moduleCodeOfShareType, ORDERS, PRODUCTS, PROJECTS, TASKS } from '@/shared/modules'
import type { WorkflowNode } from '@/shared/nodes'
import { expectRecord, notifyMissing, plannedNode } from './detailParams'
import { recordWindow, checkModuleOpen } from './openRecord'
import type { Requester } from './page'
import type { LinkAtParam, SharedRecord } from './payloads'
import { pointParams } from './pointParams'
import { nodeOfTask, taskNode } from './taskNode'

type FindTarget = (link: LinkAtParam, page: Requester) => ReturnType<typeof recordWindow>

const BUSY = { busy: true }

/** For targets inside a project that are no records: approval points and planned approvals. */
const inProject =
  (win: string, params: (link: LinkAtParam, page: Requester) => Promise<object | undefined>): FindTarget =>
  async (link, page) => {
    // The check comes first, so nothing is requested if the module is not open. Parameters that
    // could not be found make the whole result empty.
    const pageParam = checkModuleOpen(page, PROJECTS) ? await params(link, page) : undefined
    return pageParam && { page: win, pageParam }
  }

async function launchParams({ approvalConfigId }: LinkAtParam, page: Requester) {
  const data = await expectRecord(page, page.ajaxPostForm('Api/approval/addApproval', { id: approvalConfigId }, BUSY))
  return data && { data }
}
const launch = inProject('approval_add_win', launchParams)

/**
 * The project's id comes from `relId`, not from the link's `id`.
 */
const project =
  (showParticipator: boolean): FindTarget =>
  ({ relId: id, workflowId }, page) =>
    recordWindow(page, PROJECTS, { id, workflowId, showParticipator })

const approval: FindTarget = ({ id = '', userName }, page) => recordWindow(page, APPROVALS, { id, userName })

async function record(link: LinkAtParam, page: Requester) {
  const { businessCode, id = '', orderNumber } = link
  const module = moduleOf(businessCode)
  // Projects have link types of their own.
  if (!module?.detail || module.takes === 'project') return
  // Approvals take this way so that the link's `userName` is passed on as well.
  if (same(businessCode, APPROVALS)) return approval(link, page)
  if (!same(businessCode, ORDERS)) return recordWindow(page, businessCode!, id)
  if (!checkModuleOpen(page, ORDERS)) return
  // The link may name the order by its number instead of its id, so the order is fetched first and
  // the reply is handed on.
  const order = await expectRecord(
    page,
    page.ajaxPostJson<{ id: Code }>('Api/ordermanagementInfo/queryOrderDetail', { id, orderNumber }, BUSY),
  )
  return order && recordWindow(page, ORDERS, order)
}

/**
 * `inProject` and `project` are called while this table is built, so they must be defined above
 * it. The functions for points can stand below because their declarations are hoisted.
 */
const byType: Record<LinkType, FindTarget> = {
  [LINK_TYPE.task]: ({ id = '' }, page) => recordWindow(page, TASKS, id),
  [LINK_TYPE.approval]: (link, page) => (link.approvalConfigId ? launch(link, page) : approval(link, page)),
  [LINK_TYPE.record]: record,
  [LINK_TYPE.taskPoint]: inProject('project_form_win', taskPointParams),
  [LINK_TYPE.launchPoint]: inProject('project_form_win', launchPointParams),
  [LINK_TYPE.members]: project(true),
  [LINK_TYPE.project]: project(false),
}

/**
 * Returns the window that a link leads to, with its parameters. Returns `undefined` if there is nothing to open; the
 * user has been notified. `link.id` is the record's id, whatever the link's type.
 */
export const linkTarget = (link: LinkAtParam, page: Requester) => entryOf(byType, link.type)?.(link, page)

/**
 * Both kinds of link have a `type`, so the two sets of types must not overlap: one that stands for
 * a module here is taken for a shared record.
 */
export const isShared = (link: LinkAtParam | SharedRecord): link is SharedRecord => !!moduleCodeOfShareType(link.type)

/** Returns the window of a shared record, if the user may see it. Shared products are shown only on the public page. */
export async function sharedTarget({ type, id }: SharedRecord, page: Requester) {
  const module = moduleCodeOfShareType(type)
  if (!module || !id || same(module, PRODUCTS)) return
  if (same(module, PROJECTS)) return recordWindow(page, PROJECTS, { id }, { isElsewhere: true })
  if (!same(module, TASKS)) return recordWindow(page, module, id, { isElsewhere: true })
  // A shared task carries only its own id, while its window needs the node's ids: in the tests, id
  // '3' leads to `id` 5 in project 7.
  const node = checkModuleOpen(page, PROJECTS) && (await nodeOfTask(page, id))
  return node ? recordWindow(page, TASKS, node) : undefined
}

async function taskPointParams({ taskId = '', pointId }: LinkAtParam, page: Requester) {
  const node = await taskNode(page, taskId)
  return node && pointIn(page, node, pointId)
}

async function launchPointParams({ workflowId, componentId, pointId }: LinkAtParam, page: Requester) {
  const node = await plannedNode(page, workflowId, componentId)
  return node && pointIn(page, node, pointId)
}

/**
 * The link's `pointId` may be text, so '8' must match point 8. If the point is gone, the user is
 * notified, and the empty result keeps `inProject` from returning a window.
 */
function pointIn(page: Requester, node: WorkflowNode, pointId?: Code) {
  const point = node.points?.find(({ id }) => same(id, pointId))
  return point ? pointParams(node, point) : notifyMissing(page)
}
