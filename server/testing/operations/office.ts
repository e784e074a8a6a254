/** Operations on approvals, comments, work reports, files, and the lists of the home page. */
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
import { currentNode, type Approval } from '../../data/approval'
import { answerId } from '../../data/approvalAnswers'
import { customers } from '../../data/customer'
import type { Resource } from '../../data/resources'
import type { User } from '../../store/firm'
import { messages } from '../../store/messages'
import { dayFromNow } from '..'
import {
  approval,
  boss,
  changedCustomer,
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
  secretUser,
  sharedFile,
  task,
} from './records'
import { all, byId, firmRecord, idAs, newRecord, nothing, ownRecord, reads, view } from './rules'

/**
 * The rights bound here cover the whole approval group, so within it the entries differ by the
 * user's part in the approval and not by function rights.
 */
const seesApprovals = ownRecord(view(APPROVALS))
const seesCustomers = ownRecord(view(CUSTOMERS))
const seesReports = ownRecord(view(WORK_REPORTS))
/**
 * Moving and synchronizing files use this too, since both put something into a folder just as
 * inserting does.
 */
const addsFiles = ownRecord(FILES + RIGHT.add)
/** Needs no function right: the record decides who may do it. */
const recordDecides = ownRecord()

/**
 * The user is the approver here and the launcher in the next maker. Pairs in the table put the
 * role that the operation asks for first, which is why revoking lists launched before toDecide and
 * the other decisions do the reverse.
 */
const toDecide = (user: User) => approval(user)
const launched = (user: User) => approval(boss, user)
/**
 * The arguments follow the order of launched, with boss first and the user second, so this is the
 * counterpart of a purchase made for the user alone.
 */
const bossPurchase = (user: User) => purchase(boss, user)
/**
 * The flow id is that of the node whose turn it is now, so the approval must still be in progress;
 * without a current node, reading the id would throw. Handing on and revoking add their type to
 * this same input.
 */
const decision = (made: Approval) => ({ approvalId: made.id, flowId: currentNode(made)!.id, userId: secretUser.id })

/**
 * This is paired with a comment of the user's own for deletion, where authorship and not a
 * function right makes the difference.
 */
const bossComment = (user: User) => comment(user, boss)
/**
 * Both ends are customers, and the request sends the relation's own fields back as its input.
 */
const relatedCustomer = (user: User) => related(CUSTOMERS, customer(user), CUSTOMERS, customer(user))

/**
 * The writer comes first and the reviewer second. Editing and deleting list this before toReview,
 * while reviewing lists the two the other way round.
 */
const written = (user: User) => report(user, boss)
const toReview = (user: User) => report(boss, user)
/**
 * The user neither writes nor reviews this report and is connected to it only as a recipient of a
 * copy. It contrasts with the user's own report when the content is edited.
 */
const copied = (user: User) => report(boss, boss, { copyUsers: [user.id] })

/**
 * The user can see this file but has no higher level of access. It is the second of the pair for
 * inserting, moving, synchronizing and updating, after a file from the plain maker.
 */
const viewed = (user: User) => sharedFile(user, AUTHORITY.view)
/**
 * Deletion uses this as its second record, so the contrast there is with the manage level and not
 * merely with viewing.
 */
const managed = (user: User) => sharedFile(user, AUTHORITY.manage)
/**
 * This is the second record for changing permissions. The first has the user as the third argument
 * of sharedFile, so ownership is set against the edit level.
 */
const edited = (user: User) => sharedFile(user, AUTHORITY.edit)
/**
 * The input takes only the parent's id from the record, so what matters is the user's access to
 * the folder that receives the new one.
 */
const newFolder = ({ id }: Resource) => ({
  resourceAreaId: FILE_AREA.public,
  fileType: FILE_TYPE.folder,
  showName: '新',
  parentId: id,
})
/**
 * One input serves listing, inserting, updating and deleting, so it carries the fields of all
 * four. It reads the first permission and would throw on a file without one, which is why both
 * makers of that rule use sharedFile.
 */
const permission = ({ id, permissions }: Resource) => ({
  resourceInfoId: id,
  id: permissions[0].id,
  delIds: [permissions[0].id],
  subjectIds: [secretUser.id],
  authority: AUTHORITY.edit,
})

/**
 * The user is listed as a follower next to a colleague, so the record has more than one follower
 * when the home page asks for it.
 */
const followed = (user: User) => recordOf(customers, user, { followers: [user.id, colleague.id] })
/**
 * The message is tied to its reader by userId, and the marker text sits inside the card.
 */
const message = (user: User) => recordOf(messages, user, { userId: user.id, card: { content: SECRET } })

/** An approval's form as an approver posts it without changes. */
const unchanged = ({ id }: { id: number }) => ({
  modelId: String(id),
  condition: {},
  conditionObj: {},
  bizAttachmentVoList: [],
  businessData: [],
})

/**
 * A new row is requested with the bare field id, but deleting one needs answerId with a row as
 * well. The row is taken from the last answer, so if the answers end in row 2, row 2 is deleted.
 * The update of a file puts its id in the new name, so file 12 becomes 新12 and two files do not
 * get the same name.
 */
export const officeRules = [
  ...newRecord(view(APPROVALS))(leave, (form) => form, 'approval/saveApproval'),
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
    ({ id, answers }) => ({ approvalId: id, fieldId: answerId(answers[0].field.id, answers.at(-1)!.row) }),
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
  ...recordDecides([comment, bossComment], byId, 'comment/deleteComment'),
  ...seesCustomers(relatedCustomer, (ends) => ({ ...ends }), 'bizRelative/getAllRelative'),
  ...seesCustomers(
    changedCustomer,
    ({ id }) => ({ businessCode: CUSTOMERS, businessId: id }),
    'dynamic/getFieldChangeDynamic',
  ),
  ...seesCustomers(
    customer,
    () => ({ businessCode: CUSTOMERS, formCode: 'customerName' }),
    'userConf/queryFieldValueList',
  ),

  ...reads('workReport', WORK_REPORTS, written),
  ...seesReports((user) => report(secretUser, user), nothing, 'workReport/queryListForApp'),
  ...newRecord(view(WORK_REPORTS))(
    nothing,
    () => ({ reportType: REPORT_TYPE.daily, reportDate: dayFromNow(0), reviewUser: boss.id }),
    'workReport/save',
  ),
  ...seesReports([written, toReview], ({ id }) => ({ id, ids: [id] }), 'workReport/edit', 'workReport/delete'),
  ...seesReports([toReview, written], byId, 'workReport/reviewWorkReport'),
  ...seesReports([written, copied], byId, 'workReport/editWorkReportContent'),

  ...ownRecord(view(FILES))(file, () => ({ resourceAreaId: FILE_AREA.public, ...all() }), 'resourceInfo/queryAllList'),
  ...ownRecord(view(FILES))(
    (user) => sharedFile(user, AUTHORITY.view, secretUser),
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
  ...ownRecord(FILES + RIGHT.edit, FILES + RIGHT.delete)(
    [file, viewed],
    ({ id }) => ({ id, showName: `新${id}` }),
    'resourceInfo/update',
  ),
  ...ownRecord(FILES + RIGHT.delete)([file, managed], ({ id }) => ({ delIds: [id] }), 'resourceInfo/delete'),
  ...recordDecides(
    [(user) => sharedFile(boss, AUTHORITY.view, user), edited],
    permission,
    'resourcePermission/queryPersonList',
    'resourcePermission/insert',
    'resourcePermission/update',
    'resourcePermission/delete',
  ),

  ...ownRecord(...[CUSTOMERS, DEMANDS, PROJECTS, STATISTICS, WIKI, BUGS, PRODUCTS].map(view))(
    followed,
    all,
    'workBench/queryPage',
  ),
  ...ownRecord(view(PROJECTS), view(TASKS))(
    (user) => project(user),
    () => ({ searchKey: SECRET }),
    'workBench/searchMainNavigation',
  ),
  ...recordDecides((user) => task(user), nothing, 'workBench/getToDoByUser'),
  ...recordDecides(message, all, 'workBench/queryMessagePage'),
  ...firmRecord()((user) => user, byId, 'user/:id/findUser'),
]
