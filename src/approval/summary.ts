import type { Field, Values } from '@/fields/field'
import { isAttached, textOf } from '@/fields/kinds'
import { APPROVER, FLOW_NODE } from '@/shared/approvals'
import type { Code } from '@/shared/codes'
import { answered, ownFields, rawOf } from './body'
import { chosenIn, idWithin } from './carried'
import { isSuite, type ApprovalFlow } from './records'

/** One line of what lists and cards show of an approval. */
export interface SummaryField {
  label?: string
  value: string
  fieldId: Code
  configFieldId?: Code
}

interface Line extends SummaryField {
  /** The rights that it takes to see it. */
  keys: string[]
}

/** The whole form, line by line, as people read it. Files have no text. */
export const linesOf = (fields: Field[], values: Values): Line[] =>
  answered(fields, values).flatMap(({ field, value }): Line[] => {
    if (field.kind === 'rows' || isAttached(field.kind)) return []
    const raw = rawOf(field)
    const { id, configFieldId, parentId, label = '' } = raw
    const keys = [String(configFieldId ?? raw.oldId ?? id), ...(parentId ? [`${id}${parentId}`] : [])]
    const line = { label, fieldId: id, configFieldId, keys }
    if (field.kind !== 'record') return [{ ...line, value: textOf(field, value) }]
    const record = (value ?? {}) as Values
    const below = answered(ownFields(field), record)
      .filter(({ field: { kind } }) => kind !== 'rows' && !isAttached(kind))
      .map(({ field: each, value }): Line => ({
        label: each.label,
        value: textOf(each, value),
        fieldId: `${id}-${idWithin(each)}`,
        configFieldId,
        keys: [keys[0], `${idWithin(each)}${keys[0]}`],
      }))
    // A new record has no title yet but those that its fields tell.
    return isSuite(raw) && raw.mode !== 'EDIT' ? below : [{ ...line, value: chosenIn(value)?.text ?? '' }, ...below]
  })

const MOST = 3

/** What a node's people are shown of the form: the first lines that they may see. Nothing for a node that knows no rights. */
export function summaryFor(
  { type, columeAuthorities, fieldsAuthorities }: ApprovalFlow,
  lines: Line[],
): SummaryField[] | undefined {
  const given = columeAuthorities ?? fieldsAuthorities ?? []
  if (!given.length && type !== FLOW_NODE.copied) return
  const rights = new Map(given.map(({ fieldId, authority }) => [String(fieldId), authority]))
  // Whoever starts the approval has their own answers in front.
  const hides = (right?: string) => right === 'H' || (type === FLOW_NODE.launcher && right === 'R')
  return lines
    .filter(({ keys }) => !keys.some((key) => hides(rights.get(key))))
    .slice(0, MOST)
    .map(({ label, value, fieldId, configFieldId }) => ({ label, value, fieldId, configFieldId }))
}

/** The nodes of a new approval as they are posted: with their people, and with what these will see of it in their lists. */
export const postedFlows = (flows: ApprovalFlow[], lines: Line[], launcher: Code) =>
  flows.map((node) => {
    const fields = summaryFor(node, lines)
    return {
      ...(fields && {
        ...node,
        fieldsAuthorities: node.fieldsAuthorities ?? node.columeAuthorities,
        showFields: fields,
        showFieldsAll: JSON.stringify(fields),
      }),
      id: String(node.id),
      approvalOrder: String(node.approvalOrder ?? ''),
      users: usersOf(node, launcher),
    }
  })

function usersOf({ type, approvalType, choseRange, users, userList }: ApprovalFlow, launcher: Code): Code[] {
  if (type === FLOW_NODE.launcher) return [String(launcher)]
  // Whoever decides before names them.
  if (approvalType === APPROVER.chosenBefore) return []
  if (type === FLOW_NODE.copied || choseRange === 'APPOINT' || !userList) return users ?? []
  return userList.map(({ id }) => String(id))
}
