import { waitsFor } from '@/business/nodes/approvalDecision'
import { APPROVAL_LIST, DECISION, FLOW_NODE } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { FIELD_TYPE, type FieldRight } from '@/shared/fieldConf'
import { isRows, savesRecord, type ApprovalDetail, type ApprovalField, type FlowNode } from '../approval'

/** A user's rights on an approval's form; used wherever fields are shown, checked or sent. */
export interface Rights {
  on: (field: ApprovalField) => FieldRight
  /** The right on a field of a record within the form. */
  within: (recordField: ApprovalField, fieldId: Code) => FieldRight | undefined
}

const authoritiesOf = (node?: FlowNode) =>
  new Map(
    (node?.columeAuthorities ?? node?.fieldsAuthorities ?? []).map(({ fieldId, authority }) => [
      String(fieldId),
      authority,
    ]),
  )

/** Fields of added rows have the rights of the first row's fields. */
const templateId = ({ oldId, id }: ApprovalField) => oldId ?? id

/** The creator sees only the fields that they can fill in, also of records within the form. */
export function launchRights(initiator?: FlowNode): Rights {
  const given = authoritiesOf(initiator)
  const writable = (right?: FieldRight) => (right === 'W' ? 'W' : 'H')
  return {
    on(field) {
      const right = given.get(String(templateId(field)))
      if (savesRecord(field)) return 'W'
      // Read-only groups have a fixed number of rows, whose fields may still be editable.
      if (isRows(field)) return right ?? 'R'
      return !right && same(field.type, FIELD_TYPE.text) && !field.parentId ? 'W' : writable(right)
    },
    within: (recordField, fieldId) => given.get(`${fieldId}${templateId(recordField)}`) ?? 'W',
  }
}

/** Whether a user belongs to a node or has handed its decision on. */
const holds = ({ userAuthorityList }: FlowNode, me: Code) =>
  !!userAuthorityList?.some(({ userId, forwardedPerson }) => same(userId, me) || same(forwardedPerson, me))
const byOrder = (a: FlowNode, b: FlowNode) => Number(a.approvalOrder) - Number(b.approvalOrder)

/** The node whose approvers must decide now. */
export const currentNode = (flows: FlowNode[]) =>
  flows.filter(({ type, status }) => type === FLOW_NODE.approver && same(status, DECISION.open)).sort(byOrder)[0] as
    FlowNode | undefined

/** Whether a user must decide now. */
export const mustDecide = (flows: FlowNode[], me: Code) => waitsFor(currentNode(flows), me)

const isDecided = ({ status, approvalWay }: FlowNode) =>
  same(status, DECISION.agreed) ||
  same(status, DECISION.refused) ||
  (same(status, DECISION.open) && approvalWay === 'AND')

/**
 * Returns the node whose rights apply to a user. Links and messages open every approval as waiting: if the user need
 * not decide, the node through which the approval concerns them applies.
 */
function ownNode(viewType: Code, flows: FlowNode[], me: Code) {
  const current = currentNode(flows)
  const launcher = flows.find(({ type }) => type === FLOW_NODE.launcher)
  const myNodes = flows.filter((node) => holds(node, me) && !same(node.status, DECISION.ahead))
  const copied = myNodes.findLast(({ type }) => type === FLOW_NODE.copied)
  if (same(viewType, APPROVAL_LIST.launched)) return launcher
  if (same(viewType, APPROVAL_LIST.copied)) return copied
  if (same(viewType, APPROVAL_LIST.waiting) && mustDecide(flows, me)) return current
  const decided = myNodes.findLast((node) => node.type === FLOW_NODE.approver && isDecided(node))
  return decided ?? myNodes.find((node) => node === launcher) ?? copied ?? current ?? launcher
}

/** Returns a user's rights on the form of a launched approval. Only current approvers can edit it: `canEdit`. */
export function viewRights(
  viewType: Code,
  { flows, fields }: Pick<ApprovalDetail, 'flows' | 'fields'>,
  me: Code,
  canEdit: boolean,
): Rights {
  const node = ownNode(viewType, flows, me)
  const given = authoritiesOf(node)
  const groups = fields.filter(isRows).map(({ id }) => id)
  const isInRow = ({ oldId, parentId }: ApprovalField) => !!oldId || groups.some((id) => same(id, parentId))
  // Fields that the node does not name are hidden, except within rows. Informed users see all fields.
  const isShownUnnamed = (field: ApprovalField) =>
    !node || node.type === FLOW_NODE.copied || savesRecord(field) || isRows(field) || isInRow(field)
  const capped = (right: FieldRight = 'R') => (right === 'W' && !canEdit ? 'R' : right)
  return {
    on(field) {
      const right = [field.id, field.configFieldId, field.oldId].map((id) => given.get(String(id))).find(Boolean)
      return right || isShownUnnamed(field) ? capped(right) : 'H'
    },
    within: (recordField, fieldId) =>
      capped(given.get(`${fieldId}${recordField.configFieldId ?? templateId(recordField)}`)),
  }
}
