/** Approval templates and their steps, as they are sent to the app. Ids are sent as texts. */
import { APPROVER } from '@/shared/approvals'
import { activeNodesOf, asLauncher, currentNode, type Approval } from '../data/approval'
import { idOf, type Answer } from '../data/approvalAnswers'
import type { FormField } from '../data/approvalFields'
import { applies, type FlowStep, type FlowValues } from '../data/approvalFlow'
import type { Template } from '../data/approvalForms'
import { approvalTemplateBy } from '../data/approvalTemplates'
import { candidates, CHOSEN_APPROVERS, stepUserIds } from '../data/approvers'
import type { Context } from '../store/area'
import { userReply } from '../store/users'

/** A field whose answer decides which steps follow. */
interface ConditionField {
  id: string
  fieldId?: string
  category?: string
  isRelCondition: '0' | '1'
  isConditon: '0' | '1'
  conditionSuperiorFlowIds: string[]
  fields?: ConditionField[]
}

const DEPENDS: Omit<ConditionField, 'id'> = { isRelCondition: '1', isConditon: '1', conditionSuperiorFlowIds: ['1'] }
const CONTAINS: Omit<ConditionField, 'id'> = { isRelCondition: '0', isConditon: '0', conditionSuperiorFlowIds: [] }

/** Returns the fields whose answers decide which steps follow. Fields of a record of the form are listed below it. */
export function conditionsOf({ fields, steps }: Template): ConditionField[] {
  const keys = [...new Set(steps.flatMap(({ conditions }) => conditions.map(({ field }) => field)))]
  return fields.flatMap(({ id, category }) => {
    const within = keys.filter((key) => key.startsWith(`${id},`)).map((key) => key.split(',')[1])
    if (keys.includes(id)) return [{ id, category, ...DEPENDS }]
    return within.length
      ? [{ id, category, ...CONTAINS, fields: within.map((fieldId) => ({ id: fieldId, fieldId, ...DEPENDS })) }]
      : []
  })
}

/** Returns a field of a form; `conditions` are those of its template. */
export function fieldReply(field: FormField, conditions: ConditionField[]) {
  const condition = conditions.find(({ id }) => id === field.id)
  return {
    options: null,
    dictionaryList: null,
    withAdded: '0',
    addedLabel: '',
    value: null,
    businessCode: null,
    ...field,
    isRelCondition: condition?.isRelCondition ?? '0',
    fields: condition?.fields ?? [],
    updateFields: field.editFields?.join() ?? '',
  }
}

/** Returns from which users those of a step are chosen; `null` if they are fixed. */
function choiceRange({ approvalType = '', userIds, roleIds }: FlowStep) {
  if (!CHOSEN_APPROVERS.includes(approvalType)) return null
  return userIds ? 'APPOINT' : roleIds ? 'ROLE' : 'ALL'
}

/** Returns what steps of a template and nodes of an approval have in common. */
export function stepReply(step: FlowStep, answers: Answer[] = []) {
  const { id, type, approvalType, approvalWay, name, roleIds, choseType, allowsMore, needsSignature, rights } = step
  const authorities = [
    ...[...rights].map(([fieldId, authority]) => ({ fieldId, authority })),
    ...answers.map((answer) => ({ fieldId: idOf(answer), authority: rights.get(answer.field.id) })),
  ]
  return {
    configFlowId: id,
    type,
    approvalType: approvalType ?? null,
    approvalWay: approvalWay ?? null,
    title: `<span class='name'>${name}</span>`,
    choseRange: choiceRange(step),
    choseType: choseType ?? 'MUlTI',
    allowChoseCopier: allowsMore ? '1' : '0',
    roleIds: roleIds?.map(String) ?? null,
    roleId: roleIds?.join() ?? null,
    electronicSignatureState: needsSignature ? '1' : '0',
    columeAuthorities: authorities,
    fieldsAuthorities: authorities,
  }
}

function fixedUserReply(ctx: Context, userId: number) {
  const { nickname, portraitUrl } = userReply(ctx)(ctx.world.user(userId)!)
  return { userId, nickname, portraitUrl }
}

/**
 * Whether a step names its candidates. Otherwise the app offers all users, or all with a role: that would include
 * launchers, who may not approve their own requests.
 */
const namesCandidates = ({ user }: Context, { approvalType, userIds, roleIds }: FlowStep) =>
  !!userIds || (approvalType === APPROVER.chosenAtLaunch && (!roleIds || roleIds.includes(user.roleId)))

/** Returns a step of a template with the users who would get the approval. */
function plannedStepReply(ctx: Context, step: FlowStep, order: number, deptId: number | '', answers?: Answer[]) {
  const isChosen = CHOSEN_APPROVERS.includes(step.approvalType ?? '')
  const userIds = isChosen ? [] : stepUserIds(ctx, step, deptId)
  const hasChoices = isChosen && namesCandidates(ctx, step)
  const choices = hasChoices ? candidates(ctx, step).map((each) => ({ ...userReply(ctx)(each), selected: false })) : []
  return {
    ...stepReply(step, answers),
    ...(hasChoices && { choseRange: 'APPOINT' }),
    id: step.id,
    approvalOrder: order,
    users: userIds,
    userList: isChosen ? choices : userIds.map((id) => userReply(ctx)(ctx.world.user(id)!)),
    userAuthorityList: step.always?.map((userId) => fixedUserReply(ctx, userId)) ?? null,
  }
}

export function templateReply(ctx: Context, template: Template) {
  const { id, approvalName, approvalCode, asksDept, fields, steps } = template
  const conditions = conditionsOf(template)
  // The first step with a condition and all later ones depend on answers; `nextSteps` returns them.
  const open = steps.findIndex(({ conditions }) => conditions.length)
  return {
    id: String(id),
    approvalName,
    approvalCode,
    initiatorDeptType: asksDept ? '1' : '0',
    fields: fields.map((field) => fieldReply(field, conditions)),
    flows: steps
      .slice(0, open < 0 ? undefined : open)
      .map((step, i) => plannedStepReply(ctx, step, i + 1, ctx.user.deptIds[0] ?? '')),
    configFields: conditions,
  }
}

/** Returns the steps that follow from the answers so far. */
export function nextSteps(ctx: Context, template: Template, values: FlowValues, deptId: number | '') {
  const next = template.steps
    .slice(1)
    .filter((step) => applies(step, values))
    .map((step, i) => plannedStepReply(ctx, step, i + 2, deptId))
  return { nextAllConfigFlowList: next, appendConfigFlowList: next }
}

/** Returns the same for a launched approval: the steps after the current one. */
export function stepsAhead(ctx: Context, approval: Approval, values: FlowValues) {
  const steps = approvalTemplateBy(approval.configId)!.steps
  const current = currentNode(approval)
  const known = activeNodesOf(approval).map(({ step }) => step.id)
  const next = steps
    .slice(steps.findIndex(({ id }) => id === current?.step.id) + 1)
    .filter((step) => applies(step, values))
    .map((step, i) =>
      plannedStepReply(
        asLauncher(ctx, approval),
        step,
        known.indexOf(current?.step.id ?? '') + i + 2,
        approval.deptId,
        approval.answers,
      ),
    )
  return { nextAllConfigFlowList: next, appendConfigFlowList: next.filter(({ id }) => !known.includes(id)) }
}
