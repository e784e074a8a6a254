/** Approvals and their templates, as the app gets them. Ids travel as texts. */
import { same } from '@/shared/codes'
import { APPROVALS } from '@/shared/modules'
import { currentNode, stepsOf, THROUGH, TURNED_DOWN, UNDER_WAY, wayOfApproval, type Approval } from '../data/approval'
import { answerId, idOf, ROWS, type Answer } from '../data/approvalAnswers'
import { AHEAD, applies, NOW, rightThrough, type Node, type Step, type Values } from '../data/approvalFlow'
import type { FormField, Template } from '../data/approvalForms'
import { candidates, FREE, peopleOf } from '../data/approvalPeople'
import { codeOf, fieldsBelow, isSuite, titleOf, type Carried } from '../data/approvalRecords'
import { summaryOf } from '../data/approvalSummary'
import { templateBy } from '../data/approvalTemplates'
import { projects } from '../data/project'
import type { Ask } from '../store/area'
import { withAddresses } from '../store/attachments'
import { commentsOn } from '../store/comments'
import type { Person } from '../store/firm'
import { holdsFiles } from '../store/fields'
import { titlesOf } from '../store/module'
import { fullRegionName } from '../store/regions'
import { showText, type Value } from '../store/values'

/**
 * The same shape serves a field of the form and one within a suite: the latter carries `fieldId`
 * and no `category`, and `fields` is filled for a suite only.
 */
interface ConditionField { id: string; fieldId?: string; category?: string; isRelCondition: '0' | '1'; isConditon: '0' | '1'; conditionSuperiorFlowIds: string[]; fields?: ConditionField[] }

/**
 * Spread into an entry whose own answer decides whether a step applies; `CONTAINS` goes to a suite
 * that merely holds such a field.
 */
const DEPENDS: Omit<ConditionField, 'id'> = { isRelCondition: '1', isConditon: '1', conditionSuperiorFlowIds: ['1'] }
const CONTAINS: Omit<ConditionField, 'id'> = { isRelCondition: '0', isConditon: '0', conditionSuperiorFlowIds: [] }

/** What the way of a template depends on, field by field; a suite tells those within it. */
export function conditionsOf({ fields, steps }: Template): ConditionField[] {
  // A key is either the id of a field or a suite's id and an inner id joined by a comma. Several
  // steps may hang on one field, so the set keeps each key once.
  const keys = [...new Set(steps.flatMap(({ when }) => when.map(({ field }) => field)))]
  return fields.flatMap(({ id, category }) => {
    // The comma in the prefix matters: with it, field `1` matches `1,5` and gives `5`, but does
    // not match `12,5`.
    const within = keys.filter((key) => key.startsWith(`${id},`)).map((key) => key.split(',')[1])
    // A field that is a key itself goes before whatever is within it. One with neither yields an
    // empty list, which `flatMap` drops.
    if (keys.includes(id)) return [{ id, category, ...DEPENDS }]
    return within.length ? [{ id, category, ...CONTAINS, fields: within.map((fieldId) => ({ id: fieldId, fieldId, ...DEPENDS })) }] : []
  })
}

/** A field of a form; `conditions` are those of its template. */
export function fieldAsTold(field: FormField, conditions: ConditionField[]) {
  const condition = conditions.find(({ id }) => id === field.id)
  // The order counts: the defaults stand before `...field`, so the field's own properties replace
  // them, while the three behind it replace what the field has under those names. A field that no
  // step hangs on gets `'0'` and an empty list.
  return {
    options: null, dictionaryList: null, withAdded: '0', addedLabel: '', value: null, businessCode: null, ...field,
    isRelCondition: condition?.isRelCondition ?? '0',
    fields: condition?.fields ?? [],
    updateFields: field.editFields?.join() ?? '',
  }
}

/**
 * Takes the ask first, so that `person(ask)` can be handed to `map`. It picks three properties,
 * which keeps the rest of a `Person` out of the answer.
 */
const person = ({ address }: Ask) => ({ id, nickname, portraitUrl }: Person) => ({ id, nickname, portraitUrl: address(portraitUrl) })

/** Among whom the people of a step are chosen, if they are. */
function rangeOf({ approvalType = '', people, roleIds }: Step) {
  // A step whose type is not in `FREE` has nobody to choose, hence null. Named people go before
  // roles: a step with both is `APPOINT`.
  if (!FREE.includes(approvalType)) return null
  return people ? 'APPOINT' : roleIds ? 'ROLE' : 'ALL'
}

/** What a step is like, whether an approval has come to it or not. */
function stepAsTold(step: Step, answers: Answer[] = []) {
  const { id, type, approvalType, approvalWay, name, roleIds, choseType, takesMore, signs, rights } = step
  // Each right is listed under the id of the template's field and again under the id of each
  // answer, because `fieldsFor` tells the fields of an approval under their answers' ids. Without
  // answers, only the first half is there.
  const authorities = [
    ...[...rights].map(([fieldId, authority]) => ({ fieldId, authority })),
    ...answers.map((answer) => ({ fieldId: idOf(answer), authority: rights.get(answer.field.id) })),
  ]
  // The roles are told twice: `[3, 5]` becomes the texts `'3'` and `'5'` in `roleIds` and the
  // single text `'3,5'` in `roleId`.
  return {
    configFlowId: id, type, approvalType: approvalType ?? null, approvalWay: approvalWay ?? null,
    title: `<span class='name'>${name}</span>`,
    choseRange: rangeOf(step), choseType: choseType ?? 'MUlTI', allowChoseCopier: takesMore ? '1' : '0',
    roleIds: roleIds?.map(String) ?? null, roleId: roleIds?.join() ?? null,
    electronicSignatureState: signs ? '1' : '0',
    columeAuthorities: authorities, fieldsAuthorities: authorities,
  }
}

/** A step of a template, with whom it would go to. */
function plannedStep(ask: Ask, step: Step, order: number, deptId: number | '', answers?: Answer[]) {
  const isFree = FREE.includes(step.approvalType ?? '')
  // In a free step nobody is settled yet, so `users` stays empty; what can be told is whom to
  // choose from, and that only if the step names people.
  const people = isFree ? [] : peopleOf(ask, step, deptId)
  const toChoose = isFree && step.people ? candidates(ask, step).map((each) => ({ ...person(ask)(each), selected: false })) : []
  // A planned step has no node, so its `id` is that of the step, the same as `configFlowId`. Every
  // id from `peopleOf` must belong to a known person, or `person` fails here.
  return {
    ...stepAsTold(step, answers), id: step.id, approvalOrder: order, users: people,
    userList: isFree ? toChoose : people.map((id) => person(ask)(ask.world.person(id)!)), userAuthorityList: null,
  }
}

export function templateAsTold(ask: Ask, template: Template) {
  const { id, approvalName, approvalCode, asksDept, fields, steps } = template
  const conditions = conditionsOf(template)
  // Steps that hang on an answer, and all behind them, come with the answers.
  const open = steps.findIndex(({ when }) => when.length)
  // `findIndex` gives -1 when no step hangs on an answer, and then all are told. If the third of
  // four steps is the first that does, `open` is 2 and the first two go out, with orders 1 and 2.
  // The user's first department serves for finding people.
  return {
    id: String(id), approvalName, approvalCode, initiatorDeptType: asksDept ? '1' : '0',
    fields: fields.map((field) => fieldAsTold(field, conditions)),
    flows: steps.slice(0, open < 0 ? undefined : open).map((step, i) => plannedStep(ask, step, i + 1, ask.user.deptIds[0] ?? '')),
    configFields: conditions,
  }
}

/** The steps that follow from what was entered so far. */
export function nextSteps(ask: Ask, template: Template, values: Values, deptId: number | '') {
  // The first step is left out, so the orders begin at 2. Filtering comes before numbering: if the
  // second step does not apply, the third gets order 2 and no gap appears.
  const next = template.steps.slice(1).filter((step) => applies(step, values)).map((step, i) => plannedStep(ask, step, i + 2, deptId))
  return { nextAllConfigFlowList: next, appendConfigFlowList: next }
}

/** The same for an approval under way: what follows after the step that is being decided. */
export function stepsAhead(ask: Ask, approval: Approval, values: Values) {
  // The template must still be found by the approval's `configId`; there is no fallback.
  const steps = templateBy(approval.configId)!.steps
  const current = currentNode(approval)
  const known = wayOfApproval(approval).map(({ step }) => step.id)
  // People are looked up as if the launcher were asking, since whoever asks here may be somebody
  // else, such as the one who decides.
  const launcher = { ...ask, user: ask.world.person(approval.createUser)! }
  // With a way of s1, s2, s3 and s2 as the current step, `indexOf` gives 1 and the first step
  // behind it gets order 3. Without a current step both searches give -1, so the list starts at
  // the template's first step with order 1.
  const next = steps.slice(steps.findIndex(({ id }) => id === current?.step.id) + 1).filter((step) => applies(step, values))
    .map((step, i) => plannedStep(launcher, step, known.indexOf(current?.step.id ?? '') + i + 2, approval.deptId, approval.answers))
  // The second list holds only the steps that the approval's way lacks so far; in `nextSteps` both
  // lists are the same.
  return { nextAllConfigFlowList: next, appendConfigFlowList: next.filter(({ id }) => !known.includes(id)) }
}

const STATUS_NAMES: Record<string, string> = { [THROUGH]: '审批通过', [TURNED_DOWN]: '审批拒绝' }

/** While an approval is under way, its state names who is to decide. */
function statusNameOf({ world }: Ask, approval: Approval) {
  // Only users of the current node whose status is `NOW` are named: two of them, 甲 and 乙, give
  // `甲、乙审批中`. If nobody is waiting, `审批中` stands alone. Any status that is neither under way nor
  // in `STATUS_NAMES` reads as `审批撤销`.
  const waiting = currentNode(approval)?.users.filter(({ status }) => status === NOW).map(({ userId }) => world.nameOf(userId)) ?? []
  return approval.status === UNDER_WAY ? `${waiting.join('、')}审批中` : STATUS_NAMES[approval.status] ?? '审批撤销'
}

/**
 * An approval without a `workflowId` has no project; the callers then tell empty texts.
 */
const projectOf = ({ world }: Ask, { workflowId }: Approval) => (workflowId ? world.table(projects).find(workflowId) : undefined)

/**
 * The spread comes first so that the text ids and full addresses replace the stored ones. `userId`
 * is passed on as it is, not as a text.
 */
const usersAsTold = ({ world, address }: Ask, approval: Approval, { id: flowId, users }: Node) => users.map(({ userId, ...user }) => ({
  ...user, id: String(user.id), flowId: String(flowId), approvalId: String(approval.id), userId,
  nickname: world.nameOf(userId), portraitUrl: address(world.person(userId)?.portraitUrl ?? ''), electronicSignatureUrl: address(user.electronicSignatureUrl ?? ''),
}))

/** Summaries are told to those whose step they belong to. */
const summaryFor = (ask: Ask, approval: Approval, { step }: Node) =>
  (stepsOf(approval, ask.user.id).includes(step) ? summaryOf(ask, approval, step) : '')

/** A row of a list; `node` is the one through which the approval concerns the person. */
export function rowAsTold(ask: Ask, approval: Approval, node: Node) {
  const { id, createUser, approvalName, approvalNumber, status, createTime } = approval
  const { nickname, portraitUrl } = ask.world.person(createUser)!
  // `updateTime` and `isRead` come from the given node, not from the approval, so the same
  // approval can differ by the node it is listed through. Somebody who is not among the node's
  // users gets `'0'`.
  return {
    approvalId: String(id), flowId: String(node.id), userId: createUser, userName: nickname, portraitUrl: ask.address(portraitUrl),
    approvalName, approvalNumber, approvalTitle: null, workflowName: projectOf(ask, approval)?.workflowName ?? '',
    fields: fieldsFor(ask, approval),
    startTime: createTime, updateTime: node.updateTime, status, statusName: statusNameOf(ask, approval),
    isRead: node.users.find(({ userId }) => userId === ask.user.id)?.isRead ?? '0',
    approvalFlows: wayOfApproval(approval).map((each) => ({
      id: String(each.id), status: each.status, userAuthorityList: usersAsTold(ask, approval, each), showFieldsAll: summaryFor(ask, approval, each),
    })),
  }
}

/** What the person may know of the form. */
function fieldsFor(ask: Ask, approval: Approval) {
  const steps = stepsOf(approval, ask.user.id)
  const conditions = conditionsOf(templateBy(approval.configId)!)
  // A field with the right `H` is left out altogether rather than blanked, and `approvalAsTold`
  // relies on that to drop its records and files too.
  return approval.answers.filter(({ field }) => rightThrough(steps, field.id) !== 'H').map((answer) => {
    const { field, row, value } = answer
    const id = idOf(answer)
    // Row `'0'` is the group as the form has it; any other row was added and needs a parent and a
    // label of its own.
    const isAddedRow = field.type === ROWS && row !== '0'
    const record = approval.carried.find((each) => each.answerId === id)
    // An added row hangs on its group, and a field within a group on the group's answer in the
    // same row. The number in the label is the position, not the row: for rows 0, 3 and 5 the last
    // one ends in `(3)`. A suite's value is null, as its content travels in `businessData`; a
    // linked record shows its title and has its id in `valueKey`.
    return {
      ...fieldAsTold(field, conditions), id, configFieldId: field.id, approvalId: String(approval.id),
      parentId: isAddedRow ? answerId(field.id) : field.parentId && answerId(field.parentId, row),
      ...isAddedRow && { label: `${field.label}(${rowsOf(approval, field).indexOf(answer) + 1})` },
      ...record ? { value: isSuite(field) ? null : titleOf(ask, record), valueKey: record.recordId && String(record.recordId) } : { value, valueKey: null },
    }
  })
}

/**
 * Compares by identity, so all answers of a group must share one `FormField` object.
 */
const rowsOf = ({ answers }: Approval, group: FormField) => answers.filter(({ field }) => field === group)

const LINKED = '1000'
const ADDRESS = '4'

/**
 * A carried record twice: with the texts that people read, and with the keys, codes and ids that forms work with. Linked
 * records have the keys in both; a relation's text stands under its `formCode` and "Name".
 */
function carriedAsTold(ask: Ask, approval: Approval, carried: Carried) {
  const { field, recordId, values, files, answerId: fieldId } = carried
  const steps = stepsOf(approval, ask.user.id)
  const titles = titlesOf(ask)
  // Rights within a suite are looked up under both ids joined without a separator: inner field
  // `12` of field `7` is `127`. The keys in `conditionsOf` are built differently.
  const seen = fieldsBelow(field).filter((each) => rightThrough(steps, each.fieldId + field.id) !== 'H')
  // Files are matched by form code to the fields the person may see, so those of a hidden field
  // stay out.
  const bizAttachmentVoList = withAddresses(files.filter(({ fieldCode }) => seen.some(({ formCode }) => formCode === fieldCode)), ask)
  // Fields that hold files are not among the values, since their files are told in
  // `bizAttachmentVoList`.
  const shown = seen.filter((each) => !holdsFiles(each))
  // Runs once per version with a different `value`; the relation's "Name" text is the same in
  // both.
  const told = (value: (each: (typeof shown)[number], stored: Value) => unknown) => Object.fromEntries(
    shown.flatMap((each) => {
      // Only a missing value turns into an empty text; a stored 0 or false stays.
      const stored = values[each.formCode] ?? ''
      return [[each.formCode, value(each, stored)], ...each.apiRest ? [[`${each.formCode}Name`, showText(stored, each, titles)]] : []]
    }))
  const entry = {
    approvalId: String(approval.id), fieldId, configFieldId: field.id, businessCode: isSuite(field) ? codeOf(field) : LINKED,
    businessId: recordId && String(recordId), businessName: titleOf(ask, carried), businessFields: {},
  }
  const keys = { ...told((_, stored) => stored), bizAttachmentVoList }
  // A filled address becomes the region's full name, a comma, the stored code and a closing comma.
  // An empty one goes through `showText` like the other fields.
  const text = (each: (typeof shown)[number], stored: Value) =>
    (each.fieldType === ADDRESS && stored ? `${fullRegionName(String(stored))},${stored},` : showText(stored, each, titles))
  return { texts: { ...entry, data: isSuite(field) ? { ...told(text), bizAttachmentVoList } : keys }, keys: { ...entry, data: keys } }
}

export function approvalAsTold(ask: Ask, approval: Approval) {
  const { id, configId, approvalName, approvalNumber, status, source, createUser, createTime, bizAttachmentList } = approval
  const fields = fieldsFor(ask, approval)
  // The fields have to be worked out first: a record is told only if the field it answers is among
  // them.
  const records = approval.carried.filter(({ answerId }) => fields.some((field) => field.id === answerId)).map((each) => carriedAsTold(ask, approval, each))
  const template = templateBy(configId)!
  const project = projectOf(ask, approval)
  const way = wayOfApproval(approval)
  // In `flows`, `id` is the node's while `configFlowId` remains the step's, and `nexts` names the
  // step of the following node, empty for the last. Candidates are listed only while a node is
  // `AHEAD`. Both lists of business data come from `records`, so entries at the same index belong
  // together.
  return {
    id: String(id), approvalConfigId: String(configId), approvalName, approvalCode: template.approvalCode, approvalNumber, status, source, createUser, createTime,
    isExternal: '0', workflowName: project?.workflowName ?? '', workflowId: project?.id ?? '', workflowRelId: project?.relId ?? '',
    fields,
    configFields: conditionsOf(template),
    flows: way.map((node, i) => ({
      ...stepAsTold(node.step, approval.answers), id: String(node.id), approvalId: String(id), approvalOrder: i + 1, status: node.status, updateTime: node.updateTime,
      userAuthorityList: usersAsTold(ask, approval, node),
      userIds: node.users.map(({ userId }) => userId).join(),
      userList: FREE.includes(node.step.approvalType ?? '') && node.step.people && node.status === AHEAD ? candidates(ask, node.step).map(person(ask)) : [],
      users: [],
      nexts: way[i + 1]?.step.id ?? '',
      businessId: String(node.id),
      commentList: commentsOn(ask, APPROVALS, node.id),
      showFieldsAll: summaryFor(ask, approval, node),
    })),
    businessData: records.map(({ texts }) => texts),
    oldBusinessData: records.map(({ keys }) => keys),
    bizAttachmentList: withAddresses(bizAttachmentList.filter(({ fieldCode }) => fields.some((field) => same(field.id, fieldCode))), ask),
  }
}
