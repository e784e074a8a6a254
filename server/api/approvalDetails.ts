/** Approvals as they are sent to the app, limited to what the user may see. Ids are sent as texts. */
import { APPROVAL_STATE, DECISION } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { FIELD_TYPE, GROUP_TYPE, rightsOn } from '@/shared/fieldConf'
import { APPROVALS, WORKFLOWS } from '@/shared/modules'
import { activeNodesOf, asLauncher, currentNode, stepsOf, type Approval } from '../data/approval'
import { answerId, idOf } from '../data/approvalAnswers'
import type { RecordEntry, FormField } from '../data/approvalFields'
import { bestRight, type FlowNode } from '../data/approvalFlow'
import { recordCodeOf } from '../data/approvalModules'
import { entryTitle, fieldsBelow, savesRecord, recordKindOf } from '../data/approvalRecords'
import { summaryOf } from '../data/approvalSummary'
import { approvalTemplateBy } from '../data/approvalTemplates'
import { candidates, CHOSEN_APPROVERS } from '../data/approvers'
import { projects } from '../data/project'
import type { Context } from '../store/area'
import { withFileUrls } from '../store/attachments'
import { commentsOn } from '../store/comments'
import { userReply } from '../store/users'
import { conditionsOf, fieldReply, stepReply } from './approvalForms'

/**
 * Just two states have a fixed name here. `statusNameOf` builds the name of an ongoing approval
 * from its users, and falls back to 审批撤销 for a state that this map lacks, so a further state needs
 * its own entry to be told apart.
 */
const STATUS_NAMES: Record<string, string> = {
  [APPROVAL_STATE.approved]: '审批通过',
  [APPROVAL_STATE.refused]: '审批拒绝',
}

/** Returns the name of the state. While an approval is under way, it names the users who are to decide. */
function statusNameOf({ world }: Context, approval: Approval) {
  // Users of the current node who have already decided are left out; with two open users, the name
  // reads like 甲、乙审批中. Without a current node the list is empty instead of undefined, so that
  // `join` below still works.
  const waiting =
    currentNode(approval)
      ?.users.filter(({ status }) => status === DECISION.open)
      .map(({ userId }) => world.nameOf(userId)) ?? []
  return approval.status === APPROVAL_STATE.ongoing
    ? `${waiting.join('、')}审批中`
    : (STATUS_NAMES[approval.status] ?? '审批撤销')
}

/**
 * An approval need not belong to a project. Callers therefore read the result with `?.` and send
 * an empty text instead of the name or id.
 */
const projectOf = ({ world }: Context, { workflowId }: Approval) =>
  workflowId ? world.table(projects).find(workflowId) : undefined

/**
 * Each user of a node has an id of its own, so the id of the node is renamed to `flowId`. A
 * missing portrait or signature is turned into an empty text before it reaches `fileUrl`.
 */
const usersReply = ({ world, fileUrl }: Context, approval: Approval, { id: flowId, users }: FlowNode) =>
  users.map(({ userId, ...user }) => ({
    ...user,
    id: String(user.id),
    flowId: String(flowId),
    approvalId: String(approval.id),
    userId,
    nickname: world.nameOf(userId),
    portraitUrl: fileUrl(world.user(userId)?.portraitUrl ?? ''),
    electronicSignatureUrl: fileUrl(user.electronicSignatureUrl ?? ''),
  }))

/** Returns the summary of a step; empty for users who do not take part in it. */
const summaryFor = (ctx: Context, approval: Approval, { step }: FlowNode) =>
  stepsOf(ctx.world, approval, ctx.user.id).includes(step) ? summaryOf(ctx, approval, step) : ''

/** Returns the row of a list; `node` is the node that puts the approval into the user's list. */
export function approvalRow(ctx: Context, approval: Approval, node: FlowNode) {
  const { id, createUser, approvalName, approvalNumber, status, createTime } = approval
  // The launcher must still be in the user table, because the result is destructured right away.
  // The portraits in `usersReply` have no such precondition.
  const { nickname, portraitUrl } = ctx.world.user(createUser)!
  // `flowId`, `updateTime` and `isRead` come from the node that was passed in, whereas `status` is
  // that of the approval as a whole. A user who is not on that node gets '0' for `isRead`.
  return {
    approvalId: String(id),
    flowId: String(node.id),
    userId: createUser,
    userName: nickname,
    portraitUrl: ctx.fileUrl(portraitUrl),
    approvalName,
    approvalNumber,
    approvalTitle: null,
    workflowName: projectOf(ctx, approval)?.workflowName ?? '',
    fields: visibleFields(ctx, approval).map(({ id, type, label, value }) => ({ id, type, label, value })),
    startTime: createTime,
    updateTime: node.updateTime,
    status,
    statusName: statusNameOf(ctx, approval),
    isRead: node.users.find(({ userId }) => userId === ctx.user.id)?.isRead ?? '0',
    approvalFlows: activeNodesOf(approval).map((each) => ({
      id: String(each.id),
      status: each.status,
      userAuthorityList: usersReply(ctx, approval, each),
      showFieldsAll: summaryFor(ctx, approval, each),
    })),
  }
}

/** Returns the fields of the form that the user may see, with their answers. */
function visibleFields(ctx: Context, approval: Approval) {
  // The user can take part in several steps. `bestRight` weighs the rights of these steps
  // together, and a field is dropped if the outcome is 'H'.
  const steps = stepsOf(ctx.world, approval, ctx.user.id)
  const conditions = conditionsOf(approvalTemplateBy(approval.configId)!)
  return approval.answers
    .filter(({ field }) => bestRight(steps, field.id) !== 'H')
    .map((answer) => {
      const { field, row, value } = answer
      const id = idOf(answer)
      // Row '0' is the group itself; other rows were added and hang below it. Their label is
      // numbered by position, not by row key: the second row has index 1 and becomes 采购明细(2), even
      // if its key is higher. Fields inside a group point to the group's answer in their own row,
      // which keeps rows apart.
      const isAddedRow = field.type === GROUP_TYPE.rows && row !== '0'
      // Matched by the answer's id, which includes the row, so the same field in two rows finds
      // two different entries. A record that the approval saves gets no value here, as its
      // contents travel with the business data; a linked one shows its title.
      const record = approval.entries.find((each) => each.answerId === id)
      return {
        ...fieldReply(field, conditions),
        id,
        configFieldId: field.id,
        approvalId: String(approval.id),
        parentId: isAddedRow ? answerId(field.id) : field.parentId && answerId(field.parentId, row),
        ...(isAddedRow && { label: `${field.label}(${rowsOf(approval, field).indexOf(answer) + 1})` }),
        ...(record
          ? {
              value: savesRecord(field) ? null : entryTitle(ctx, record),
              valueKey: record.recordId && String(record.recordId),
            }
          : { value, valueKey: null }),
      }
    })
}

/**
 * Compares field objects, not ids, so the answers of a group must share one `FormField`. If each
 * held a copy, an added row would find only itself and be labelled (1).
 */
const rowsOf = ({ answers }: Approval, group: FormField) => answers.filter(({ field }) => field === group)

/** Returns a record of the form twice: with texts for display, and with the keys, codes and ids that forms use. */
function entryReplies(ctx: Context, approval: Approval, entry: RecordEntry) {
  const { field, recordId, answerId: fieldId } = entry
  const steps = stepsOf(ctx.world, approval, ctx.user.id)
  // The right on a field inside a record is stored under both ids joined, the inner one first, the
  // same key that `checkLaunch` reads. A field has to pass the rights of the user's steps as well
  // as the user's own rights on it.
  const seen = fieldsBelow(field).filter(
    (each) => bestRight(steps, each.fieldId + field.id) !== 'H' && rightsOn(each, ctx.user.id).isVisible,
  )
  const common = {
    approvalId: String(approval.id),
    fieldId,
    configFieldId: field.id,
    businessCode: savesRecord(field) ? recordCodeOf(field) : FIELD_TYPE.link,
    businessId: recordId && String(recordId),
    businessName: entryTitle(ctx, entry),
    businessFields: {},
    // The app names this project when it launches a refused approval again.
    ...(field.type === WORKFLOWS && recordId && { fields: { id: recordId } }),
  }
  const { texts, keys } = recordKindOf(field).reply(ctx, entry, seen)
  // For a linked record, the app also reads the title under the id of the field.
  const title = entryTitle(ctx, entry)
  // Spread after the values of the record, so the title wins if both use the same key. A link
  // field with the id 12 adds the keys `12` and `12Name`.
  const linked = savesRecord(field) ? {} : { [field.id]: title, [`${field.id}Name`]: title }
  return { texts: { ...common, data: { ...texts, ...linked } }, keys: { ...common, data: { ...keys, ...linked } } }
}

/**
 * Works out the visible fields first, because they decide what else is sent: a record or
 * attachment goes out only if the answer it belongs to is among them. Each record is then sent
 * twice, its texts in `businessData` and its keys in `oldBusinessData`, in the same order.
 */
export function approvalReply(ctx: Context, approval: Approval) {
  const { id, configId, approvalName, approvalNumber, status, source, createUser, createTime, bizAttachmentList } =
    approval
  const fields = visibleFields(ctx, approval)
  const records = approval.entries
    .filter(({ answerId }) => fields.some((field) => field.id === answerId))
    .map((each) => entryReplies(ctx, approval, each))
  const template = approvalTemplateBy(configId)!
  const project = projectOf(ctx, approval)
  // The position in this list gives the order: the first node gets 1, and `nexts` holds the step
  // of the following node, or an empty text at the end. Candidates are sent only for nodes still
  // ahead whose step names its users, and are worked out as for the launcher, not for the user who
  // is reading.
  const nodes = activeNodesOf(approval)
  return {
    id: String(id),
    approvalConfigId: String(configId),
    approvalName,
    approvalCode: template.approvalCode,
    approvalNumber,
    status,
    source,
    createUser,
    createTime,
    isExternal: '0',
    workflowName: project?.workflowName ?? '',
    workflowId: project?.id ?? '',
    workflowRelId: project?.relId ?? '',
    fields,
    configFields: conditionsOf(template),
    flows: nodes.map((node, i) => ({
      ...stepReply(node.step, approval.answers),
      id: String(node.id),
      approvalId: String(id),
      approvalOrder: i + 1,
      status: node.status,
      updateTime: node.updateTime,
      userAuthorityList: usersReply(ctx, approval, node),
      userIds: node.users.map(({ userId }) => userId).join(),
      userList:
        CHOSEN_APPROVERS.includes(node.step.approvalType ?? '') && node.step.userIds && node.status === DECISION.ahead
          ? candidates(asLauncher(ctx, approval), node.step).map(userReply(ctx))
          : [],
      users: [],
      nexts: nodes[i + 1]?.step.id ?? '',
      businessId: String(node.id),
      commentList: commentsOn(ctx, APPROVALS, node.id),
      showFieldsAll: summaryFor(ctx, approval, node),
    })),
    businessData: records.map(({ texts }) => texts),
    oldBusinessData: records.map(({ keys }) => keys),
    bizAttachmentList: withFileUrls(
      bizAttachmentList.filter(({ fieldCode }) => fields.some((field) => same(field.id, fieldCode))),
      ctx,
    ),
  }
}
