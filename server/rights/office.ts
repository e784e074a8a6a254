/** Approvals, discussions, work reports, files, and what the home page gathers. */
import { APPROVAL_LIST, APPROVAL_OPERATION } from '@/shared/approvals'
import {
  APPROVALS,
  BUGS,
  CUSTOMERS,
  DEMANDS,
  FILES,
  PRODUCTS,
  PROJECTS,
  STATISTICS,
  TASKS,
  WIKI,
  WORK_REPORTS,
} from '@/shared/modules'
import { REPORT_TYPE } from '@/shared/reports'
import { AUTHORITY, FILE_AREA, FILE_TYPE } from '@/shared/resources'
import { RIGHT } from '@/shared/rights'
import { currentNode, type Approval } from '../data/approval'
import { answerId } from '../data/approvalAnswers'
import { customers } from '../data/customer'
import type { Resource } from '../data/resources'
import type { Person } from '../store/firm'
import { messages } from '../store/messages'
import {
  approval,
  boss,
  colleague,
  comment,
  customer,
  file,
  leave,
  openNode,
  project,
  purchase,
  recordOf,
  related,
  report,
  SECRET,
  secretary,
  sharedFile,
  task,
} from './records'
import { all, anybody, byId, firm, idAs, nothing, own, reads, view } from './rules'

/**
 * Takes one maker, or a pair. In a pair the first makes a record with which the request must
 * succeed, the second one that the same user may see but must not act on.
 */
const seesApprovals = own(view(APPROVALS))
const seesCustomers = own(view(CUSTOMERS))
const seesReports = own(view(WORK_REPORTS))
const addsFiles = own(FILES + RIGHT.add)
/** The record alone decides who may do it. */
const concerned = own()

/**
 * The user is the one to decide here, while in `launched` the boss decides and the user has only
 * started the approval. The pair is turned round for revoking, which is up to the person who
 * launched it.
 */
const toDecide = (user: Person) => approval(user)
const launched = (user: Person) => approval(boss, user)
/**
 * Counterpart of `purchase(user)`: the user must not delete fields of this one.
 */
const bossPurchase = (user: Person) => purchase(boss, user)
/**
 * Serves for agreeing and refusing as it is; handing on and revoking add their `type`. The
 * approval must still have a current node, or reading its `id` throws before any request is sent.
 */
const decision = (made: Approval) => ({ approvalId: made.id, flowId: currentNode(made)!.id, userId: secretary.id })

/**
 * The boss's comment, which the user must not delete although their own can be deleted.
 */
const bossComment = (user: Person) => comment(user, boss)
/**
 * Calls `customer` once for each end of the relation, both for the same user.
 */
const relatedCustomer = (user: Person) => related(CUSTOMERS, customer(user), CUSTOMERS, customer(user))
const changes = (user: Person) => {
  const change = { formCode: 'backgroundSurvey', fieldName: '', createUser: user.id, createTime: '', beforeValue: '' }
  // The secret is only in the new value of the change, so the reply has to show the change itself
  // to count as revealing the record.
  return recordOf(customers, user, { changes: [{ ...change, afterValue: SECRET }] })
}

/**
 * The first argument is the author and the second the reviewer. The author may edit and delete the
 * report but not review it; `toReview` swaps the two, and with them what is allowed.
 */
const written = (user: Person) => report(user, boss)
const toReview = (user: Person) => report(boss, user)
/**
 * The boss is both author and reviewer, so being in `copyUsers` is the user's only tie to the
 * report. That must not be enough to edit its content.
 */
const copied = (user: Person) => report(boss, boss, { copyUsers: [user.id] })

/**
 * May be seen but not changed: adding to it, moving or synchronizing something into it and
 * renaming it must all be refused.
 */
const viewed = (user: Person) => sharedFile(user, AUTHORITY.view)
/**
 * Even the authority to manage a file must not let the user delete it.
 */
const managed = (user: Person) => sharedFile(user, AUTHORITY.manage)
/**
 * The authority to edit must not extend to the file's permissions, which `permission` asks to list
 * and change.
 */
const edited = (user: Person) => sharedFile(user, AUTHORITY.edit)
/**
 * The record made by the rule becomes the parent: file 12 gives `parentId: 12`. The request is
 * therefore judged by the user's authority over the place where the folder would go.
 */
const newFolder = ({ id }: Resource) => ({
  resourceAreaId: FILE_AREA.public,
  fileType: FILE_TYPE.folder,
  showName: '新',
  parentId: id,
})
/**
 * One input for four paths, so it carries what listing, adding, updating and deleting need
 * together. The file must have at least one permission, or reading the first one's `id` throws.
 */
const permission = ({ id, permissions }: Resource) => ({
  resourceInfoId: id,
  id: permissions[0].id,
  delIds: [permissions[0].id],
  subjectIds: [secretary.id],
  authority: AUTHORITY.view,
})

/**
 * The colleague follows the customer too. The attempt as a colleague thus checks that following a
 * record is not enough to be shown it.
 */
const followed = (user: Person) => recordOf(customers, user, { followers: [user.id, colleague.id] })
/**
 * Needs no right, so only the recipient matters: the secret in the card must not turn up in the
 * messages of a colleague or another firm.
 */
const message = (user: Person) => recordOf(messages, user, { userId: user.id, card: { content: SECRET } })

/** The form of an approval as an approver posts it who has changed nothing. */
const unchanged = ({ id }: { id: number }) => ({
  modelId: String(id),
  condition: {},
  conditionObj: {},
  bizAttachmentVoList: [],
  businessData: [],
})

/**
 * A path may appear twice when the allowed party depends on the input.
 * `approval/approvalOperation` does: handing on is for the person who decides, revoking for the
 * one who launched. Each entry becomes a test of its own. Where one call lists several paths, they
 * share the same makers, so the input must suit all of them. The seven view rights of
 * `workBench/queryPage` are alternatives, and a role with any of them is expected to succeed.
 */
export const officeRights = [
  ...anybody(view(APPROVALS))(leave, (form) => form, 'approval/saveApproval'),
  ...seesApprovals(toDecide, () => ({ type: APPROVAL_LIST.waiting, ...all() }), 'approval/approvalList'),
  ...seesApprovals(toDecide, byId, 'approval/getApprovalDetails'),
  ...seesApprovals(toDecide, idAs('approvalId'), 'approval/addFlowsByApprovalId'),
  ...seesApprovals(toDecide, idAs('approvalId'), 'approval/getNextFlowsByConfigFlowId'),
  ...seesApprovals(toDecide, ({ id }) => ({ businessCode: APPROVALS, businessId: id }), 'user/queryUsers'),
  ...seesApprovals([toDecide, launched], decision, 'approval/flowAgree', 'approval/flowRefuse'),
  ...seesApprovals(
    [toDecide, launched],
    (made) => ({ ...decision(made), type: APPROVAL_OPERATION.handOn }),
    'approval/approvalOperation',
  ),
  ...seesApprovals(
    [launched, toDecide],
    (made) => ({ ...decision(made), type: APPROVAL_OPERATION.revoke }),
    'approval/approvalOperation',
  ),
  ...seesApprovals([toDecide, launched], unchanged, 'approval/updateApproval'),
  ...seesApprovals(
    [toDecide, launched],
    (made) => ({ approvalId: made.id, approvalFlowId: openNode(made).id }),
    'approvalFlow/changeUsers',
  ),
  ...seesApprovals(
    purchase,
    ({ id, answers }) => ({ approvalId: id, fieldId: answers[0].field.id }),
    'approval/newFields',
  ),
  ...seesApprovals(
    [purchase, bossPurchase],
    ({ id, answers }) => ({ approvalId: id, fieldId: answerId(answers[0].field.id, 5) }),
    'approval/deleteFields',
  ),

  ...seesCustomers(
    comment,
    ({ businessCode, businessIdStr }) => ({
      businessCode,
      businessId: businessIdStr,
      commentContent: '新',
      ids: [boss.id],
    }),
    'comment/queryPage',
    'comment/queryCrossPage',
    'comment/save',
    'comment/sendMessage',
  ),
  ...concerned([comment, bossComment], byId, 'comment/deleteComment'),
  ...seesCustomers(relatedCustomer, (ends) => ({ ...ends }), 'bizRelative/getAllRelative'),
  ...seesCustomers(changes, ({ id }) => ({ businessCode: CUSTOMERS, businessId: id }), 'dynamic/getFieldChangeDynamic'),
  ...seesCustomers(
    customer,
    () => ({ businessCode: CUSTOMERS, formCode: 'customerName' }),
    'userConf/queryFieldValueList',
  ),

  ...reads('workReport', WORK_REPORTS, written),
  ...seesReports((user) => report(secretary, user), nothing, 'workReport/queryListForApp'),
  ...anybody(view(WORK_REPORTS))(
    nothing,
    () => ({ reportType: REPORT_TYPE.daily, reportDate: '2026-06-17', reviewUser: boss.id }),
    'workReport/save',
  ),
  ...seesReports([written, toReview], ({ id }) => ({ id, ids: [id] }), 'workReport/edit', 'workReport/delete'),
  ...seesReports([toReview, written], byId, 'workReport/reviewWorkReport'),
  ...seesReports([written, copied], byId, 'workReport/editWorkReportContent'),

  ...own(view(FILES))(file, () => ({ resourceAreaId: FILE_AREA.public, ...all() }), 'resourceInfo/queryAllList'),
  ...own(view(FILES))(
    (user) => sharedFile(user, AUTHORITY.view, secretary),
    nothing,
    'resourceInfo/queryAllCreateUser',
  ),
  ...addsFiles([file, viewed], newFolder, 'resourceInfo/insert'),
  ...addsFiles([file, viewed], ({ id }, user) => ({ id: file(user).id, parentId: id }), 'resourceInfo/move'),
  ...addsFiles(
    [file, viewed],
    ({ id }, user) => ({ fileType: FILE_TYPE.folder, id: project(user).links[0].id, parentId: id }),
    'resourceInfo/synchronization',
  ),
  ...own(FILES + RIGHT.edit, FILES + RIGHT.delete)(
    [file, viewed],
    ({ id }) => ({ id, showName: `新${id}` }),
    'resourceInfo/update',
  ),
  ...own(FILES + RIGHT.delete)([file, managed], ({ id }) => ({ delIds: [id] }), 'resourceInfo/delete'),
  ...concerned(
    [(user) => sharedFile(boss, AUTHORITY.view, user), edited],
    permission,
    'resourcePermission/queryPersonList',
    'resourcePermission/insert',
    'resourcePermission/update',
    'resourcePermission/delete',
  ),

  ...own(...[CUSTOMERS, DEMANDS, PROJECTS, STATISTICS, WIKI, BUGS, PRODUCTS].map(view))(
    followed,
    all,
    'workBench/queryPage',
  ),
  ...own(view(PROJECTS), view(TASKS))(
    (user) => project(user),
    () => ({ searchKey: SECRET }),
    'workBench/searchMainNavigation',
  ),
  ...concerned((user) => task(user), nothing, 'workBench/getToDoByUser'),
  ...concerned(message, all, 'workBench/queryMessagePage'),
  ...firm()((user) => user, byId, 'user/:id/findUser'),
]
