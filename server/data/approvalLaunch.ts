/*
 * Turns a posted form into a stored approval and sets its flow going. The answers are filled into
 * a blank form under the rights of the template's first step, and the template's steps become
 * nodes with their users. Template, department and chosen approvers are checked before records are
 * written, so these refusals leave no records behind. Entries pass through `reuseRecord` on their
 * way to `writeRecords`, which then changes the record of a failed launch instead of creating a
 * second one. The flow continues last, once the approval is in the table and its first node counts
 * as agreed.
 */
import { APPROVAL_STATE, APPROVER, DECISION, hasFailed } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { WORKFLOWS } from '@/shared/modules'
import type { Context, Input } from '../store/area'
import { isFileField } from '../store/fields'
import { recordsIn } from '../store/input'
import { recordModuleOf } from '../store/module'
import { refuse } from '../store/outcome'
import type { New, StoredFile } from '../store/table'
import { approvals, type Approval } from './approval'
import { fillForm, needFilled, valuesIn, type Form, type OnMissing, type RightOn } from './approvalAnswers'
import { continueFlow } from './approvalDecisions'
import type { RecordEntry } from './approvalFields'
import { activeNodes, type FlowNode } from './approvalFlow'
import { recordCodeOf } from './approvalModules'
import { openFields, writeRecords } from './approvalRecords'
import { approvalTemplateBy } from './approvalTemplates'
import { newStepUsers, stepUserIds } from './approvers'

/** Returns the approvals launched since the start of a day. They are stored in the order of their launch. */
const ofDay = (all: readonly Approval[], day: string) =>
  all.slice(all.findLastIndex(({ createTime }) => createTime.slice(0, 10) < day) + 1)

/**
 * When an ended approval is launched again, its form names the record that was created the first time. That record is
 * reused with the new values and files, unless another approval uses it.
 */
function reuseRecord({ world, user, input }: Context, entry: RecordEntry, rightOn: RightOn): RecordEntry {
  const { field, files, values } = entry
  const posted = recordsIn(input.businessData, '业务数据').find(({ fieldId }) => same(fieldId, field.id))
  const code = recordCodeOf(field)
  const module = recordModuleOf(code)
  // The data of a project is a new form with an id of its own.
  const id = code === WORKFLOWS ? posted?.usedWrokflowId : (posted?.data as Input | undefined)?.id
  // Without `addCondition`, or with an id that finds nothing, this stays falsy, no earlier
  // approval matches and the entry goes back unchanged.
  const record = field.addCondition && module && world.table(module).find(id)
  const earlier = world
    .table(approvals)
    .ofFirm(user.accKey)
    .filter(({ entries }) => record && entries.some((each) => each.field === field && each.recordId === record.id))
  // Reuse needs at least one earlier approval with this record, and all of them must be failed
  // ones of the same user. The length check matters because `every` is true for an empty list. If
  // one earlier approval failed and another is still ongoing, the entry keeps its empty `recordId`
  // and a new record is created.
  if (
    !record ||
    !earlier.length ||
    !earlier.every(({ createUser, status }) => createUser === user.id && hasFailed(status))
  )
    return entry
  const fileFields = openFields(field, rightOn)
    .filter(isFileField)
    .map(({ formCode }) => formCode)
  const earlierFiles = (record.bizAttachmentList as StoredFile[]).filter((file) => fileFields.includes(file.fieldCode!))
  // Setting `recordId` is what makes `writeRecords` change a record rather than add one.
  return {
    ...entry,
    recordId: record.id,
    // The values of a project include its files, and the form omits empty fields.
    values: code === WORKFLOWS ? { ...Object.fromEntries(fileFields.map((id) => [id, []])), ...values } : values,
    changedFiles: [...earlierFiles, ...files.map((file) => ({ ...file, id: undefined }))],
  }
}

/** Creates an approval from a posted form and starts its flow. */
export function launchApproval(ctx: Context, onMissing?: OnMissing): Approval {
  const { world, user, input } = ctx
  const table = world.table(approvals)
  const now = world.now()
  // Taken before the approval is added, so the count excludes it. If the last two of five
  // approvals are from today, the last older one has index 2 and the slice starts at 3. With no
  // older one, -1 + 1 keeps them all.
  const ofToday = ofDay(table.ofFirm(user.accKey), now.slice(0, 10))
  const template = approvalTemplateBy(input.modelId) ?? refuse('审批模板不存在或已停用')
  const [launchStep] = template.steps
  const rightOn: RightOn = (key) => launchStep.rights.get(key) ?? 'R'
  const blank: Form = {
    answers: template.fields.map((field) => ({ field, row: '0', value: '' })),
    entries: [],
    bizAttachmentList: [],
  }
  const form = fillForm(ctx, blank, input, rightOn)
  needFilled(form, rightOn, onMissing)

  // For a user in departments 3 and 7, a posted 7 is used. A posted 9 is refused if the template
  // asks for the department; otherwise it is ignored and 3 is used, as when nothing is posted.
  const deptId =
    user.deptIds.find((id) => same(id, input.initiatorDeptId)) ??
    (template.asksDept && input.initiatorDeptId ? refuse('请选择自己所在的部门') : (user.deptIds[0] ?? ''))
  const posted = recordsIn(input.flows, '审批流程')
  const nodes = template.steps.map((step): FlowNode => {
    const chosen = posted.find(({ id, configFlowId }) => same(id, step.id) || same(configFlowId, step.id))?.users
    return {
      id: world.nextId(),
      step,
      status: DECISION.ahead,
      users: newStepUsers(world, stepUserIds(ctx, step, deptId, Array.isArray(chosen) ? chosen : [])),
      updateTime: '',
    }
  })
  // Only nodes that are active for the form's values are checked, so an empty step on a branch not
  // taken does not stop the launch.
  const withoutApprovers = activeNodes(nodes, valuesIn({ ...form, deptId })).find(
    ({ step, users }) => step.approvalType === APPROVER.chosenAtLaunch && !users.length,
  )
  if (withoutApprovers) refuse('请选择对应节点的审批人')

  Object.assign(nodes[0], {
    status: DECISION.agreed,
    updateTime: now,
    users: newStepUsers(world, [user.id], DECISION.agreed),
  })
  const draft: New<Approval> = {
    ...form,
    deptId,
    nodes,
    entries: writeRecords(
      ctx,
      form.entries.map((each) => reuseRecord(ctx, each, rightOn)),
      ({ addCondition }) => !!addCondition,
    ),
    accKey: user.accKey,
    createUser: user.id,
    createTime: now,
    configId: template.id,
    approvalName: template.approvalName,
    approvalNumber: `SP${now.slice(0, 10).replaceAll('-', '')}${String(ofToday.length + 1).padStart(3, '0')}`,
    title: `${user.nickname}提交的${template.approvalName}`,
    status: APPROVAL_STATE.ongoing,
    source: input.source === 'WORKFLOW' ? 'WORKFLOW' : 'CUSTOMER',
    workflowId: '',
  }
  // The third launch of a day gets a number ending in 003. `padStart` never shortens, so the
  // thousandth ends in 1000.
  const approval = table.add(draft)
  continueFlow(ctx, approval)
  return approval
}
