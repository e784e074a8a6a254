/**
 * Approvals: how they are launched, filled in, decided and handed on.
 *
 * A project's plan asks for some of them. `joinProject(ask, approvalId, project.id)` makes an approval one of the project's,
 * `approvalInfoOf(approval)` is what its node tells of it, and `afterApproval((ask, approval) => …)` is called when one ends:
 * with the `status` THROUGH, TURNED_DOWN or REVOKED.
 */
import { createHash } from 'node:crypto'
import dayjs from 'dayjs'
import { same } from '@/shared/codes'
import { APPROVALS } from '@/shared/modules'
import type { Ask, Input } from '../store/area'
import { ADMIN_ROLE, type Person } from '../store/firm'
import { linkTo, messages, remind } from '../store/messages'
import type { Module } from '../store/module'
import { refuse, Refusal } from '../store/outcome'
import type { New, Stored } from '../store/table'
import type { World } from '../store/world'
import { filled, needFilled, valuesIn, type Form, type RightOn } from './approvalAnswers'
import { AGREED, AHEAD, decided, isPartOf, mustDecide, NOW, REFUSED, wayOf, whatFollows, type Node, type Status, type Step, type StepUser, type Verdict } from './approvalFlow'
import { keepUp, writeRecords } from './approvalRecords'
import { summaryOf } from './approvalSummary'
import { templateBy } from './approvalTemplates'

export const UNDER_WAY = '2'
export const THROUGH = '3'
export const TURNED_DOWN = '4'
export const REVOKED = '6'

export interface Approval extends Stored, Form {
  configId: number
  approvalName: string
  approvalNumber: string
  /** How others know it: "陆知遥提交的样品申请". */
  title: string
  status: typeof UNDER_WAY | typeof THROUGH | typeof TURNED_DOWN | typeof REVOKED
  /** From a project's plan, or from anywhere else. */
  source: 'WORKFLOW' | 'CUSTOMER'
  deptId: number | ''
  /** The project whose plan asked for it. */
  workflowId: number | ''
  nodes: Node[]
  /** Tells a body that arrives twice. */
  fingerprint: string
}

/** The steps through which somebody knows an approval. Those still ahead do not know of it yet. */
export const stepsOf = ({ createUser, nodes }: Approval, userId: number) => nodes
  .filter((node) => (node.step.type === 'FQR' ? createUser === userId : node.status !== AHEAD && isPartOf(node, userId)))
  .map(({ step }) => step)

export const approvals: Module<Approval> = {
  code: APPROVALS,
  title: 'title',
  fields: [],
  shownTo: (approval, { user }) => stepsOf(approval, user.id).length > 0,
}

export const wayOfApproval = (approval: Approval) => wayOf(approval.nodes, valuesIn(approval))
export const currentNode = ({ status, nodes }: Approval) => (status === UNDER_WAY ? nodes.find((node) => node.status === NOW) : undefined)

/** Whom a step can be given to by somebody else. */
export function candidates({ world, user }: Pick<Ask, 'world' | 'user'>, { people, roleIds }: Step) {
  const colleagues = world.colleagues(user)
  return people ? colleagues.filter(({ id }) => people.includes(id)) : roleIds ? colleagues.filter(({ roleId }) => roleIds.includes(roleId)) : colleagues
}

/** The head of the department, or of the firm when the head asks for themselves. */
function headFor(world: World, launcher: Person, deptId: number | '') {
  const dept = world.depts.find(({ id }) => id === deptId)
  const admins = world.colleagues(launcher).filter(({ roleId }) => roleId === ADMIN_ROLE)
  return [dept?.chargeUser, ...admins.map(({ id }) => id)].find((id) => id && id !== launcher.id) ?? launcher.id
}

export const FREE = ['AP290004', 'AP290006']

/** The people of a step as it begins. `named` are those whom somebody chose for it. */
export function peopleOf(ask: Pick<Ask, 'world' | 'user'>, step: Step, deptId: number | '', named: unknown[] = []): number[] {
  const { world, user: launcher } = ask
  const ids = candidates(ask, step).map(({ id }) => id)
  const among = (ids: number[]) => ids.filter((id) => named.some((each) => same(each, id)))
  if (step.type === 'FQR') return [launcher.id]
  if (step.type === 'CSR') {
    const more = step.takesMore ? among(world.colleagues(launcher).map(({ id }) => id)) : []
    return [...new Set([...ids, ...more])].filter((id) => id !== launcher.id)
  }
  if (FREE.includes(step.approvalType!)) return step.choseType === 'SINGLE' ? among(ids).slice(0, 1) : among(ids)
  if (step.approvalType === 'AP290005') return [headFor(world, launcher, deptId)]
  // Nobody approves what they ask for, while there is somebody else who can.
  const others = ids.filter((id) => id !== launcher.id || step.people)
  return others.length ? others : ids
}

const usersOf = (world: World, ids: number[], status: Status = AHEAD): StepUser[] =>
  ids.map((userId) => ({ id: world.nextId(), userId, status, isRead: '0' }))

const REPEATED = 60

/** A new approval, made of what a form posted. */
export function launch(ask: Ask): Approval {
  const { world, user, input } = ask
  const table = world.table(approvals)
  const fingerprint = createHash('sha256').update(JSON.stringify(input)).digest('hex')
  // A phone that got no answer sends the same again.
  const twin = table.of(user.accKey).findLast((approval) => approval.createUser === user.id && approval.fingerprint === fingerprint)
  if (twin && dayjs(world.now()).diff(twin.createTime, 'second') < REPEATED) return twin

  const template = templateBy(input.modelId) ?? refuse('审批模板不存在或已停用')
  const [own] = template.steps
  const rightOn: RightOn = (key) => own.rights.get(key) ?? 'R'
  const blank: Form = { answers: template.fields.map((field) => ({ field, row: '0', value: '' })), carried: [], bizAttachmentList: [] }
  const form = filled(ask, blank, input, rightOn)
  needFilled(form, rightOn)

  const deptId = user.deptIds.find((id) => same(id, input.initiatorDeptId)) ?? (template.asksDept && input.initiatorDeptId ? refuse('请选择自己所在的部门') : user.deptIds[0] ?? '')
  const posted = (Array.isArray(input.flows) ? input.flows : []) as Input[]
  const nodes = template.steps.map((step): Node => {
    const named = posted.find(({ id, configFlowId }) => same(id, step.id) || same(configFlowId, step.id))?.users
    return { id: world.nextId(), step, status: AHEAD, users: usersOf(world, peopleOf(ask, step, deptId, Array.isArray(named) ? named : [])), updateTime: '' }
  })
  const unnamed = wayOf(nodes, valuesIn({ ...form, deptId })).find(({ step, users }) => step.approvalType === 'AP290004' && !users.length)
  if (unnamed) refuse('请选择对应节点的审批人')

  const now = world.now()
  const today = table.of(user.accKey).filter(({ createTime }) => createTime.slice(0, 10) === now.slice(0, 10)).length
  Object.assign(nodes[0], { status: AGREED, updateTime: now, users: usersOf(world, [user.id], AGREED) })
  const draft: New<Approval> = {
    ...form, deptId, nodes, fingerprint,
    carried: writeRecords(ask, form.carried, ({ addCondition }) => !!addCondition),
    accKey: user.accKey, createUser: user.id, createTime: now,
    configId: template.id,
    approvalName: template.approvalName,
    approvalNumber: `SP${now.slice(0, 10).replaceAll('-', '')}${String(today + 1).padStart(3, '0')}`,
    title: `${user.nickname}提交的${template.approvalName}`,
    status: UNDER_WAY,
    source: input.source === 'WORKFLOW' ? 'WORKFLOW' : 'CUSTOMER',
    workflowId: '',
  }
  const approval = table.add(draft)
  for (const file of approval.bizAttachmentList) file.businessId = approval.id
  goOn(ask, approval)
  return approval
}

/** Ends a decision that cannot be taken as things are. A plain refusal means that others were faster, and closes the approval on the phone. */
export function stop(message: string): never {
  throw new Refusal(message, 400)
}

function replace(approval: Approval, node: Node) {
  approval.nodes = approval.nodes.map((each) => (each.id === node.id ? node : each))
}

/** Informs those who come next, and lets the following approvers decide; after the last of them the approval is through. */
function goOn(ask: Ask, approval: Approval) {
  const { world } = ask
  const { informed, next } = whatFollows(wayOfApproval(approval))
  if (next && !next.users.length) stop('您需要设置下个审批点的审批人')
  if (!next) {
    approval.carried = writeOrStop(ask, approval)
    end(ask, approval, THROUGH)
  }
  const updateTime = world.now()
  for (const node of informed) {
    replace(approval, { ...node, status: AGREED, updateTime, users: node.users.map((each) => ({ ...each, status: AGREED, isRead: '1' })) })
    inform(ask, approval, node)
  }
  if (next) {
    replace(approval, { ...next, status: NOW, updateTime, users: next.users.map((each) => ({ ...each, status: NOW })) })
    call(ask, approval, next.users.map(({ userId }) => userId))
  }
}

function writeOrStop(ask: Ask, { createUser, carried }: Approval) {
  try {
    return writeRecords({ ...ask, user: ask.world.person(createUser)! }, carried, ({ addCondition }) => !addCondition)
  } catch (error) {
    if (error instanceof Refusal) stop(error.message)
    throw error
  }
}

const approvalCard = (ask: Ask, approval: Approval, step: Step) => ({
  approvalId: String(approval.id), approvalName: approval.approvalName, approvalNumber: approval.approvalNumber,
  approvalState: approval.status, status: approval.status, showFields: summaryOf(ask, approval, step),
})

/** Tells approvers on their phones that it is their turn; their list of what there is to do tells it from then on. */
function call({ world }: Ask, { id, title }: Approval, userIds: number[]) {
  for (const userId of userIds) {
    world.notices.send([userId], { title: '待审批', content: `${title}，需要您审批`, extra: { extra: `velmor://link${linkTo(userId, { type: 1, id })}` } })
  }
}

const COPIED = 18
const RESULT = 17
const URGED = 23

function inform(ask: Ask, approval: Approval, { step, users }: Node) {
  const launcher = ask.world.person(approval.createUser)!
  remind({ ...ask, user: launcher }, users.map(({ userId }) => userId), {
    type: COPIED, notice: '抄送给您的审批', content: `${approval.title}，抄送给您，请知晓`, link: { type: 1, id: approval.id }, ...approvalCard(ask, approval, step),
  })
}

/** The approval ends. Messages about it tell how. */
function end(ask: Ask, approval: Approval, status: Approval['status']) {
  const { world } = ask
  approval.status = status
  for (const { card } of world.table(messages).of(approval.accKey)) if (card.approvalId === String(approval.id)) Object.assign(card, { status, approvalState: status })
  sequels.forEach((sequel) => sequel(ask, approval))
  if (status === REVOKED) return
  const result = status === THROUGH ? '已同意' : '已拒绝'
  remind(ask, [approval.createUser], {
    type: RESULT, notice: `审批${result}`, content: `您提交的${approval.approvalName}，${result}，请知晓`, link: { type: 1, id: approval.id },
    approvalType: status, ...approvalCard(ask, approval, approval.nodes[0].step),
  })
}

type Sequel = (ask: Ask, approval: Approval) => void
const sequels: Sequel[] = []
export const afterApproval = (sequel: Sequel) => void sequels.push(sequel)

export function joinProject({ world, user }: Ask, approvalId: unknown, workflowId: number) {
  const approval = world.table(approvals).find(approvalId)
  if (approval?.createUser !== user.id) refuse('审批不存在')
  if (approval!.workflowId) refuse('审批已关联项目')
  return Object.assign(approval!, { workflowId, source: 'WORKFLOW' })
}

export const approvalInfoOf = (approval: Approval) =>
  ({ id: approval.id, status: Number(approval.status), flows: wayOfApproval(approval).map(({ id, status }) => ({ id, status: Number(status) })) })

const ELSEWHERE = '该审批已被处理'

/** Somebody agrees or refuses. Of several who decide at once, the first counts. */
export function decide(ask: Ask, approval: Approval, flowId: unknown, verdict: Verdict, electronicSignatureUrl: string) {
  const { world, user } = ask
  const node = currentNode(approval)
  if (!node || !mustDecide(node, user.id) || !same(flowId, node.id)) refuse(ELSEWHERE)
  if (node!.step.signs && !electronicSignatureUrl) stop('请先签名')
  const after = decided(node!, user.id, verdict)
  const signed = after.users.map((each) => (each.userId === user.id && electronicSignatureUrl ? { ...each, electronicSignatureUrl } : each))
  const before = approval.nodes
  replace(approval, { ...after, users: signed, updateTime: world.now() })
  try {
    if (after.status === REFUSED) end(ask, approval, TURNED_DOWN)
    if (after.status === AGREED) goOn(ask, approval)
  } catch (error) {
    approval.nodes = before
    throw error
  }
}

/** Hands the decision on to somebody else. */
export function transfer(ask: Ask, approval: Approval, flowId: unknown, userId: unknown) {
  const { world, user } = ask
  const node = currentNode(approval)
  if (!node || !mustDecide(node, user.id) || !same(flowId, node.id)) refuse(ELSEWHERE)
  const person = world.colleagues(user).find(({ id }) => same(id, userId)) ?? stop('请选择转交的用户')
  if (node!.users.some((each) => each.userId === person.id)) stop('该用户已是当前审批人')
  replace(approval, { ...node!, users: node!.users.map((each) => (each.userId === user.id ? { ...each, userId: person.id, forwardedPerson: user.id } : each)) })
  call(ask, approval, [person.id])
}

export function revoke(ask: Ask, approval: Approval) {
  if (approval.createUser !== ask.user.id) refuse('只有发起人可以撤销审批')
  if (approval.status !== UNDER_WAY) refuse('只能撤回审批中的流程')
  end(ask, approval, REVOKED)
}

/** Asks those who have to decide to do so. */
export function urgeApproval(ask: Ask, { id, title, approvalName, approvalNumber, nodes, status }: Approval) {
  const waiting = nodes.filter((node) => node.status === NOW && status === UNDER_WAY).flatMap(({ users }) => users).filter((each) => each.status === NOW)
  if (!waiting.length) refuse('审批已结束，无需催办')
  remind(ask, waiting.map(({ userId }) => userId), {
    type: URGED, notice: '催办', title: `${title}，请尽快审批`, content: `${title}，请尽快审批`, businessCode: APPROVALS, link: { type: 1, id }, approvalId: String(id), approvalName, approvalNumber, status, approvalState: status,
  })
}

/** Whoever decides a step may name those of a later one, where the template says so. */
export function nameNext({ world, user }: Ask, approval: Approval, id: unknown, userIds: unknown) {
  if (!mustDecide(currentNode(approval), user.id)) refuse(ELSEWHERE)
  const node = approval.nodes.find((each) => same(each.id, id) || same(each.step.id, id)) ?? stop('没有这个审批点')
  if (node.status !== AHEAD || node.step.approvalType !== 'AP290006') stop('此审批点的审批人不能更改')
  replace(approval, { ...node, users: usersOf(world, peopleOf({ world, user }, node.step, approval.deptId, Array.isArray(userIds) ? userIds : [])) })
}

/** Takes over what those who decide now have changed in the form. */
export function update(ask: Ask, approval: Approval) {
  const node = currentNode(approval)
  if (!node || !mustDecide(node, ask.user.id)) refuse(ELSEWHERE)
  const rightOn: RightOn = (key) => node!.step.rights.get(key) ?? 'R'
  const form = filled(ask, approval, ask.input, rightOn)
  keepUp(ask, approval.carried, form.carried)
  for (const file of form.bizAttachmentList) file.businessId = approval.id
  Object.assign(approval, form, { updateUser: ask.user.id, updateTime: ask.world.now() })
}
