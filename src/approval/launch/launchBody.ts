import type { Field, Values } from '@/fields/field'
import { fieldStates, type FieldState } from '@/fields/fieldStates'
import { isAttached } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { FLOW_NODE } from '@/shared/approvals'
import type { Code } from '@/shared/codes'
import { withoutMasked } from '@/shared/masks'
import { CONTACTS } from '@/shared/modules'
import { isLink, moduleIn, savesRecord, type FlowNode } from '../approval'
import { chosenUsers, idsOf } from '../flow/chosenUsers'
import { linesOf, recordsOf, summaryFor, type Line } from '../flow/summaries'
import { chosenIn } from '../form/recordValues'
import { answersBelow, filesIn, filesMark, rawOf, sentValue, type FormAnswers } from '../form/sentValues'
import { DEPARTMENT } from './department'
import { launchEntry } from './launchEntries'

interface Launch {
  /** The id of the template. */
  configId: Code
  /** Whether a node of a project requires the approval. */
  isForProject?: boolean
  flows: FlowNode[]
  /** The current user's id. */
  launcher: Code
}

/** Returns a new approval as it is sent. */
export function launchBody(fields: Field[], values: Values, { configId, isForProject, flows, launcher }: Launch) {
  const own = fields.filter(({ key }) => key !== DEPARTMENT)
  return {
    ...formAnswers(own, values),
    modelId: String(configId),
    source: isForProject ? 'WORKFLOW' : 'CUSTOMER',
    flows: sentNodes(flows, linesOf(own, values), launcher),
    ...(own.length < fields.length && { [DEPARTMENT]: String(values[DEPARTMENT] ?? '') }),
  }
}

/** Returns the form's values. Every field of the template is included, even if it is hidden from the creator. */
function formAnswers(fields: Field[], values: Values): FormAnswers {
  const form = fieldStates(fields, values)
  const rows = form.flatMap(({ rows }) => rows.map(answersInRow))
  return {
    condition: Object.assign({}, ...form.map(answerOf), ...rows.map(({ condition }) => condition)),
    conditionObj: Object.assign({}, ...rows.map(({ conditionObj }) => conditionObj)),
    // New files name their row within a project; here there is none.
    bizAttachmentVoList: filesIn(form).map((file) => (file.id ? file : { ...file, pIndex: 'no' })),
    businessData: withoutMasked(
      form.flatMap((each) => [...recordsIn([each]), ...each.rows.flatMap((row, i) => recordsIn(row.fields, i))]),
    ),
  }
}

/** The first row belongs to the template. Fields of added rows are sent in both lists, even if they are empty. */
function answersInRow({ id: rowId, fields }: FieldState['rows'][number], row: number) {
  const answered = fields.filter(({ field }) => !savesRecord(rawOf(field)))
  const empty = Object.fromEntries(answered.map(({ field }) => [rawOf(field).id, '']))
  const answers: Values = Object.assign({}, ...answered.map(answerOf))
  const texts = {
    ...answers,
    ...Object.fromEntries(
      answered.filter(({ field }) => isAttached(field.kind)).map(({ field }) => [rawOf(field).id, '']),
    ),
  }
  if (!row) return { condition: texts, conditionObj: Object.assign({}, ...answered.filter(isContact).map(chosenOf)) }
  const suites = fields.filter((each) => !answered.includes(each)).flatMap(({ field }) => [rawOf(field).id, rowId])
  return {
    condition: { ...empty, ...answers },
    conditionObj: { ...empty, ...texts, ...Object.fromEntries(suites.map((id) => [id, ''])) },
  }
}
const isContact = ({ field }: FieldState) => field.kind === 'record' && moduleIn(rawOf(field)) === CONTACTS

const recordsIn = (form: FieldState[], row?: number) =>
  form.filter(({ field }) => field.kind === 'record').map((each) => launchEntry(each, row))

/** Returns the value of a field by its id, with those of the fields below a question. */
function answerOf(each: FieldState): Values {
  const { field } = each
  const { id } = rawOf(field)
  if (field.kind === 'rows') return { [id]: '' }
  if (isAttached(field.kind)) return { [id]: filesMark(each) }
  if (field.kind === 'record') return chosenOf(each)
  return {
    [id]: sentValue(each),
    ...answersBelow(each),
  }
}

/** Projects are sent with their names. A link without a record is omitted. */
function chosenOf({ field, value }: FieldState): Values {
  const raw = rawOf(field)
  const chosen = chosenIn(value)
  if (!chosen) return isLink(raw) ? {} : { [raw.id]: '' }
  return { [raw.id]: isLink(raw) && isProject(moduleIn(raw)) ? chosen.text : String(chosen.id) }
}

/** Returns the nodes with their users and their summaries. */
const sentNodes = (flows: FlowNode[], lines: Line[], launcher: Code) =>
  flows.map((node) => {
    const summary = summaryFor(node, lines)
    return {
      ...(summary && {
        ...node,
        fieldsAuthorities: node.fieldsAuthorities ?? node.columeAuthorities,
        showFields: recordsOf(summary),
        showFieldsAll: JSON.stringify(
          summary.map(({ label, value, fieldId, configFieldId }) => ({ label, value, fieldId, configFieldId })),
        ),
      }),
      id: String(node.id),
      approvalOrder: String(node.approvalOrder ?? ''),
      users: sentUsers(node, launcher),
    }
  })

/** The server adds the fixed users itself. */
function sentUsers(node: FlowNode, launcher: Code): Code[] {
  if (node.type === FLOW_NODE.launcher) return [String(launcher)]
  if (node.type === FLOW_NODE.copied) return node.users ?? []
  return idsOf(chosenUsers(node)).map(String)
}
