import type { Field, Values } from '@/fields/field'
import { fieldStates, type FieldState } from '@/fields/fieldStates'
import { isAttached, textOf } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { DECISION, FLOW_NODE } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { parsedList } from '@/shared/lists'
import { isLink, type ApprovalField, type FlowNode } from '../approval'
import { enteredRecord } from '../form/sentRecords'
import { idOf, rawOf, sentValue, sentValueWithin } from '../form/sentValues'

/** A line of an approval's summary in lists and cards. */
interface SummaryField {
  label?: string
  value: string
  fieldId: Code
  configFieldId?: Code
}

export interface Line extends SummaryField {
  /** The whole field as it is sent, with the value behind the text as `value2`. */
  record: Record<string, unknown>
  /** The keys of the rights that can hide it from a node. */
  keys: string[]
  /** The keys among them that the creator must be able to edit. */
  ownKeys?: string[]
}

/** Returns the whole form as lines of display text. Files have no text. */
export const linesOf = (fields: Field[], values: Values): Line[] => fieldStates(fields, values).flatMap(linesIn)

function linesIn(each: FieldState): Line[] {
  const { field, value, isInactive, below, rows } = each
  if (isInactive || isAttached(field.kind)) return []
  if (field.kind === 'rows') return rows.flatMap((row) => row.fields.flatMap(linesIn))
  if (field.kind === 'record') return linesOfRecord(each)
  const raw = rawOf(field)
  const key = keyOf(raw)
  const line = lineOf(sentOf(raw), textOf(field, value), sentValue(each))
  return [
    { ...line, keys: [key, ...(raw.parentId ? [`${raw.id}${raw.parentId}`] : [])], ownKeys: [key] },
    ...below.flatMap(linesIn),
  ]
}

/** Rights name the template's fields. */
const keyOf = ({ configFieldId, oldId, id }: ApprovalField) => String(configFieldId ?? oldId ?? id)

/** A field in the server's format. */
const sentOf = (raw: ApprovalField): ApprovalField => ({
  ...raw,
  project: undefined,
  templateName: undefined,
  earlier: undefined,
  usedWrokflowId: undefined,
})

type Shown = Pick<ApprovalField, 'id' | 'label' | 'configFieldId'>
const lineOf = <F extends Shown>(field: F, value: string, value2: unknown): Omit<Line, 'keys'> => ({
  label: field.label,
  value,
  fieldId: field.id,
  configFieldId: field.configFieldId,
  record: { ...field, value, value2 },
})

function linesOfRecord(each: FieldState): Line[] {
  const { raw, module, inputs, chosen } = enteredRecord(each)
  const { id, label, configFieldId, mode } = raw
  const key = keyOf(raw)
  const title = chosen?.text ?? ''
  const named: Line[] = isLink(raw)
    ? [{ ...lineOf(sentOf(raw), title, chosen?.id ?? ''), keys: [key], ownKeys: [key] }]
    : mode === 'EDIT' && !isProject(module)
      ? [{ ...lineOf({ label, mode, newBusinessCode: module, id, configFieldId }, title, title), keys: [key] }]
      : // The title of a new record is known only from its fields.
        []
  const below = inputs.flatMap((within) =>
    within.field.kind === 'rows' ? within.rows.flatMap((row) => row.fields) : within,
  )
  return [
    ...named,
    ...below
      .filter(({ field, isInactive }) => !isInactive && !isAttached(field.kind) && field.kind !== 'answer')
      .map((within): Line => {
        const { field, value } = within
        const fieldId = idOf(field)
        const ownKey = `${fieldId}${key}`
        const known = isProject(module)
          ? { id: fieldId, configFieldId: fieldId, workflowNewFieldId: `${fieldId}${id}` }
          : { id: isLink(raw) ? fieldId : `${id}-${fieldId}` }
        return {
          ...lineOf(
            { ...(field.raw as object), label: field.label, ...known, approvalBusinessId: id },
            textOf(field, value),
            sentValueWithin(within),
          ),
          keys: [key, ownKey],
          ownKeys: [ownKey],
        }
      }),
  ]
}

const MOST = 3

/** Returns the summary for a node's users: the first lines that they may see. Empty for a node without rights. */
export function summaryFor(
  { type, columeAuthorities, fieldsAuthorities }: FlowNode,
  lines: Line[],
): Line[] | undefined {
  const given = columeAuthorities ?? fieldsAuthorities ?? []
  if (!given.length && type !== FLOW_NODE.copied) return
  const rights = new Map(given.map(({ fieldId, authority }) => [String(fieldId), authority]))
  // The creator's own values come first.
  const isOwn = ({ ownKeys = [] }: Line) =>
    type !== FLOW_NODE.launcher || !ownKeys.some((key) => rights.get(key) === 'R')
  return lines.filter((line) => !line.keys.some((key) => rights.get(key) === 'H') && isOwn(line)).slice(0, MOST)
}

export const recordsOf = (lines: Line[]) => lines.map(({ record }) => record)

type Summary = Record<string, unknown>[]

/**
 * Returns the summaries after the form has changed, as JSON by node id: a new one for the next node, and updated values
 * for nodes that have one.
 */
export function updatedSummaries(flows: FlowNode[], lines: Line[]): Record<string, string> {
  const renewed = (shown: Summary): Summary =>
    shown.map((old) => {
      const line = lines.find(({ fieldId }) => same(fieldId, old.id ?? old.fieldId))
      return line ? { ...old, value: line.value, value2: line.record.value2 } : old
    })
  return Object.fromEntries(
    flows.flatMap((node, i): [string, string][] => {
      const isNext = same(flows[i - 1]?.status, DECISION.open)
      const summary = isNext && summaryFor(node, lines)
      const shown = summary
        ? recordsOf(summary)
        : renewed(parsedList<Summary[number]>(node.showNewFields).filter((old) => !!old))
      return shown.length ? [[String(node.id), JSON.stringify(shown)]] : []
    }),
  )
}
