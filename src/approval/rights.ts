import { APPROVAL_LIST, DECISION, FLOW_NODE } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { FIELD_TYPE, GROUP_TYPE, type FieldRight } from '@/shared/fieldConf'
import { isSuite, type ApprovalField, type ApprovalFlow } from './records'

/** What somebody may do with an approval's form. Whoever shows, checks or sends a field asks here. */
export interface Rights {
  on: (field: ApprovalField) => FieldRight
  /** On a field of a record that the form carries. */
  within: (carrier: ApprovalField, fieldId: Code) => FieldRight | undefined
}

const authoritiesOf = (node?: ApprovalFlow) =>
  new Map(
    (node?.columeAuthorities ?? node?.fieldsAuthorities ?? []).map(({ fieldId, authority }) => [
      String(fieldId),
      authority,
    ]),
  )

/** Fields of added rows have the rights of those that they repeat. */
const templateId = ({ oldId, id }: ApprovalField) => oldId ?? id

/** Whoever starts an approval sees what they can fill in, and nothing else. */
export function launchRights(initiator?: ApprovalFlow): Rights {
  const given = authoritiesOf(initiator)
  const writable = (right?: FieldRight) => (right === 'W' ? 'W' : 'H')
  return {
    on(field) {
      const right = given.get(String(templateId(field)))
      if (isSuite(field)) return 'W'
      // The rows of a group that can only be read are as many as there are, but they are filled in.
      if (same(field.type, GROUP_TYPE.rows)) return right ?? 'R'
      return !right && same(field.type, FIELD_TYPE.text) && !field.parentId ? 'W' : writable(right)
    },
    within: (carrier, fieldId) => writable(given.get(`${fieldId}${templateId(carrier)}`) ?? 'W'),
  }
}

const holds = ({ userAuthorityList }: ApprovalFlow, me: Code) =>
  !!userAuthorityList?.some(({ userId }) => same(userId, me))
const byOrder = (a: ApprovalFlow, b: ApprovalFlow) => Number(a.approvalOrder) - Number(b.approvalOrder)

/** The node that is being decided. */
export const currentNode = (flows: ApprovalFlow[]) =>
  flows.filter(({ type, status }) => type === FLOW_NODE.approver && same(status, DECISION.open)).sort(byOrder)[0] as
    ApprovalFlow | undefined

/** Whether somebody must decide now. */
export const mustDecide = (flows: ApprovalFlow[], me: Code) =>
  !!currentNode(flows)?.userAuthorityList?.some(({ userId, status }) => same(userId, me) && same(status, DECISION.open))

/** The node through whose eyes somebody sees an approval. */
function ownNode(viewType: Code, flows: ApprovalFlow[], me: Code) {
  if (same(viewType, APPROVAL_LIST.launched)) return flows.find(({ type }) => type === FLOW_NODE.launcher)
  const passed = flows.filter((node) => holds(node, me) && same(node.status, DECISION.agreed)).sort(byOrder)[0] as
    ApprovalFlow | undefined
  if (same(viewType, APPROVAL_LIST.waiting)) return currentNode(flows) ?? passed
  const isDecided = ({ status, approvalWay }: ApprovalFlow) =>
    same(status, DECISION.agreed) ||
    same(status, DECISION.refused) ||
    (same(status, DECISION.open) && approvalWay === 'AND')
  return flows.findLast((node) => node.type === FLOW_NODE.approver && holds(node, me) && isDecided(node)) ?? passed
}

/** Whoever looks at an approval sees what their node may see. Only those who decide now can change anything: `canEdit`. */
export function viewRights(viewType: Code, flows: ApprovalFlow[], me: Code, canEdit: boolean): Rights {
  // Whoever is told of an approval is told all of it.
  if (same(viewType, APPROVAL_LIST.copied)) return { on: () => 'R', within: () => 'R' }
  const given = authoritiesOf(ownNode(viewType, flows, me))
  const capped = (right: FieldRight = 'R') => (right === 'W' && !canEdit ? 'R' : right)
  return {
    on: (field) =>
      capped([field.id, field.configFieldId, field.oldId].map((id) => given.get(String(id))).find(Boolean)),
    within: (carrier, fieldId) => capped(given.get(`${fieldId}${carrier.configFieldId ?? templateId(carrier)}`)),
  }
}
