/** Users and records to test rights with. Each call creates a new record. */
import { APPROVER, DECISION } from '@/shared/approvals'
import { COMPANY_TYPE } from '@/shared/dictionaries'
import { kindOf } from '@/shared/fieldConf'
import { CUSTOMERS } from '@/shared/modules'
import { MEMBER_TYPE, PROJECT_STATE } from '@/shared/nodes'
import { COMMENT_TYPE } from '@/shared/recordTypes'
import { FILE_TYPE, type FileAuthority } from '@/shared/resources'
import { currentNode, type Approval } from '../../data/approval'
import { launchApproval } from '../../data/approvalLaunch'
import { postOf } from '../../data/approvalPosts'
import { templates } from '../../data/approvalTemplates'
import { customers } from '../../data/customer'
import { demands } from '../../data/demand'
import { linkmen } from '../../data/linkman'
import { partners } from '../../data/partner'
import { ownFirm, partnerFirm } from '../../data/people'
import { launches } from '../../data/plan'
import { products } from '../../data/product'
import { projects, type Project } from '../../data/project'
import { relations } from '../../data/relations'
import { resources, type Resource } from '../../data/resources'
import { tasks, type Task } from '../../data/task'
import { workReports, type WorkReport } from '../../data/workReport'
import type { SessionActions } from '../../store/area'
import { comments } from '../../store/comments'
import type { User } from '../../store/firm'
import type { RecordModule } from '../../store/module'
import type { Stored } from '../../store/table'
import type { TableDefinition } from '../../store/world'
import { dayFromNow, testApp } from '..'

export const { world } = testApp({ sendSms: () => undefined, scale: 0.1 })

/** Part of every title created here: a reply that contains it reveals the record. */
export const SECRET = '机密'
/** The value of all other text fields created here. */
export const DETAIL = '细节'

// ---- the users

/** The role of the test users. They see only their own records. */
export const TEST_ROLE = 90
world.scopes[TEST_ROLE] = 'own'

const user = (nickname: string, { accKey } = ownFirm, roleId = TEST_ROLE) =>
  world.addUser({ ...world.user(106)!, accKey, account: nickname, nickname, roleId, isRoleType: '0', deptIds: [] })
export const me = user('本人')
/** Has the same rights as `me`, but no part in their records. */
export const colleague = user('同事')
/** Owns the projects in which `me` is an ordinary member, and launches approvals. */
export const boss = user('上级')
/** A reply with this name reveals the record that contains it. */
export const secretUser = user(SECRET)
/** The administrator of another firm. */
export const outsider = user('外人', partnerFirm, 1)

// ---- records of any kind

/** Copies a sample record and makes a user its owner. */
export function recordOf<R extends Stored>(table: TableDefinition<R>, owner: User, more: Partial<R> = {}): R {
  const [sample] = world.table(table).ofFirm(ownFirm.accKey)
  const { fields = [], title, owners = [] } = table as Partial<RecordModule<R>>
  const texts = fields
    .filter((field) => ['text', 'lines'].includes(kindOf(field) ?? ''))
    .map(({ formCode }) => [formCode, formCode === title ? SECRET : DETAIL])
  return world.table(table).add({
    ...sample,
    ...Object.fromEntries([...texts, ...owners.map((key) => [key, owner.id])]),
    accKey: owner.accKey,
    createUser: owner.id,
    followers: [],
    changes: [],
    bizAttachmentList: [],
    ...more,
    id: world.table(table).reserve(),
  } as never)
}

export const customer = (owner: User) => recordOf(customers, owner)
/** A customer whose history contains a secret value. */
export const changedCustomer = (owner: User) => {
  const change = { formCode: 'backgroundSurvey', fieldName: '', createUser: owner.id, createTime: '', beforeValue: '' }
  return recordOf(customers, owner, { changes: [{ ...change, afterValue: SECRET }] })
}
export const product = (owner: User) => recordOf(products, owner)
export const partner = (owner: User) => recordOf(partners, owner)
export const contact = (owner: User) =>
  recordOf(linkmen, owner, { companyId: customer(owner).id, companyType: COMPANY_TYPE.customer })
export const demand = (owner: User) =>
  recordOf(demands, owner, { customerId: customer(owner).id, linkmanId: contact(owner).id })
export const report = (writer: User, reviewer = writer, more: Partial<WorkReport> = {}) =>
  recordOf(workReports, writer, { reviewUser: reviewer.id, copyUsers: [], deptIds: [], reportState: '0', ...more })

const now = { createTime: '9999' }

/** Links a record to another. */
export const related = (mainBusinessCode: string, main: Stored, relativeBusinessCode: string, relative: Stored) =>
  recordOf(relations, world.user(main.createUser)!, {
    ...now,
    mainBusinessCode,
    mainBusinessId: main.id,
    relativeBusinessCode,
    relativeBusinessId: relative.id,
  })

/** A comment on a customer. */
export const comment = (owner: User, writer = owner) =>
  recordOf(comments, writer, {
    businessCode: CUSTOMERS,
    businessIdStr: String(customer(owner).id),
    commentContent: SECRET,
    commentType: COMMENT_TYPE.discussion,
  })

// ---- projects and their plans

export const project = (leader: User, members: User[] = [], more: Partial<Project> = {}) =>
  recordOf(projects, leader, {
    relId: world.nextId(),
    chargeUser: leader.id,
    participators: members.map(({ id }) => ({
      participator: id,
      participatorType: MEMBER_TYPE.member,
      fromConfig: null,
    })),
    links: [{ id: world.nextId(), linkName: SECRET }],
    workflowState: PROJECT_STATE.ongoing,
    ...more,
  })

const planned = ({ id, links }: Project) => ({ nodeId: world.nextId(), workflowId: id, workflowLinkId: links[0].id })

export const task = (executor: User, within = project(executor), more: Partial<Task> = {}) =>
  recordOf(tasks, world.user(within.chargeUser)!, {
    ...planned(within),
    taskExecutor: executor.id,
    participants: [],
    points: [],
    nodeState: 'DOING',
    ifHide: 0,
    taskPictureType: 0,
    taskAttachmentType: 0,
    authorities: [],
    ...more,
  })

/** A result that `decider` has to approve, in a project of which `member` is a member. */
export function approvalPoint(decider: User, member = decider) {
  const within = project(boss, [member])
  const [open, agreed] = [DECISION.open, DECISION.agreed].map((pointState) => ({
    id: world.nextId(),
    pointName: '',
    pointState,
    approvalWay: 'AND' as const,
    authorities: Object.keys(within.data).map((fieldId) => ({ fieldId, authority: 'W' as const })),
    startDate: '',
    pointUsers: [{ userId: decider.id, status: pointState }],
  }))
  task(boss, within, { nodeState: 'FINISH', points: [agreed, open] })
  return open.id
}

/** An approval that `starter` has to launch, in a project of which `member` is a member. */
export const launch = (starter: User, member = starter) =>
  recordOf(launches, boss, {
    ...planned(project(boss, [member])),
    starterId: starter.id,
    nodeState: 'WAITING',
    points: [],
    approvalId: undefined,
  })

// ---- approvals

const templateOf = (name: string) => templates.find(({ approvalName }) => approvalName === name)!

/** A new request for leave. */
export const leave = () =>
  postOf(templateOf('请假申请'), {
    请假类型: '年假',
    开始时间: `${dayFromNow(3)} 09:00`,
    结束时间: `${dayFromNow(4)} 18:00`,
    天数: 5,
    请假事由: SECRET + world.nextId(),
  })

/** An approval that `approver` has to decide. */
export function approval(approver: User, launcher = boss, input = leave()) {
  const ctx = {
    world,
    user: launcher,
    input,
    session: {} as SessionActions,
    clientAddress: '',
    fileUrl: (key: string) => key,
  }
  const made = launchApproval(ctx)
  const users = [{ id: world.nextId(), userId: approver.id, status: DECISION.open, isRead: '0' as const }]
  made.nodes = made.nodes.map((node) => (node === currentNode(made) ? { ...node, users } : node))
  return made
}

/** The same, with rows that the approver may change. */
export function purchase(approver: User, launcher = boss) {
  const template = templateOf('采购申请')
  const input = postOf(template, {
    采购明细: [
      { 物品: '支架', 数量: 1 },
      { 物品: '螺丝', 数量: 4 },
    ],
    '预估总额（元）': 5,
    需要日期: dayFromNow(14),
    采购用途: world.nextId(),
  })
  const made = approval(approver, launcher, {
    ...input,
    flows: template.steps.map(({ id }) => ({ id, users: [secretUser.id] })),
  })
  const { users } = currentNode(made)!
  made.nodes = made.nodes.map((node) => ({ ...node, status: DECISION.agreed }))
  Object.assign(made.nodes.at(-1)!, { status: DECISION.open, users })
  return made
}

/** Returns the next node of an approval, after letting the current approvers choose its approvers. */
export function openNode(made: Approval) {
  const next = made.nodes.find(({ status }) => status === DECISION.ahead)!
  const chosen = { ...next, step: { ...next.step, approvalType: APPROVER.chosenBefore } }
  made.nodes = made.nodes.map((node) => (node === next ? chosen : node))
  return next
}

// ---- files

export const file = (owner: User, more: Partial<Resource> = {}) =>
  recordOf(resources, owner, {
    showName: SECRET + world.nextId(),
    parentId: 0,
    allcan: false,
    permissions: [],
    fileType: FILE_TYPE.folder,
    dicKey: '',
    ...more,
  })

/** A folder of another user, for which `user` has been given a right. */
export const sharedFile = (user: User, authority: FileAuthority, owner = boss) =>
  file(owner, { permissions: [{ id: world.nextId(), subjectId: user.id, subjectType: '角色', authority }] })
