/** Reads and checks the answers in the forms of projects. */
import { same } from '@/shared/codes'
import { FIELD_TYPE, GROUP_TYPE } from '@/shared/fieldConf'
import { PROJECT_NAME } from '@/shared/nodes'
import { earlierRows } from '@/shared/rows'
import { isNotBlank } from '@/shared/text'
import { parseAnswer } from '../data/approvalAnswers'
import { projects, type Project } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import type { WorkflowField } from '../data/templateParts'
import type { Context, Input } from '../store/area'
import { postedAttachments, toStoredFile } from '../store/attachments'
import { isFileField } from '../store/fields'
import { recordIn } from '../store/input'
import { linkableTitles } from '../store/module'
import { refuse } from '../store/outcome'
import type { StoredFile } from '../store/table'

/** Returns the fields of a form, including those below a question. */
const flat = (fields: WorkflowField[]): WorkflowField[] =>
  fields.flatMap((field) => [field, ...(field.type === FIELD_TYPE.answer ? (field.detailFields ?? []) : [])])

interface AnswerContext extends Context {
  project: Pick<Project, 'id'>
  /** Whether the user can see private answers. */
  isLeader: boolean
}

/** Returns an answer, ready to store. `stored` contains the previous one, or those of all rows. */
function answerIn(ctx: AnswerContext, field: WorkflowField, given: unknown, stored: unknown[]): unknown {
  const { type, label, options, businessCode } = field
  if (type === GROUP_TYPE.rows) return rowsIn(ctx, field, given, stored[0])
  if (isFileField({ fieldType: type })) {
    const before = stored.flatMap((files) => (files || []) as StoredFile[])
    const tags = { fieldCode: field.id, businessCode: projects.code, businessId: ctx.project.id }
    return postedAttachments(given || []).map(
      (file) =>
        before.find(({ id }) => same(id, file.id)) ?? {
          ...toStoredFile(file, ctx, { fieldType: type }),
          ...tags,
        },
    )
  }
  if (type === FIELD_TYPE.link) {
    if (!given || same(given, 0)) return ''
    // The current user may not be able to see a record that another user has linked, so an unchanged link is kept.
    if (stored.some((id) => same(id, given))) return Number(given)
    return linkableTitles(ctx)(businessCode!, given as number) ? Number(given) : refuse(`${label}已不存在，请重新选择`)
  }
  return parseAnswer(ctx, { type, label, select: options?.join() }, given)
}

/** Returns the posted rows with their private answers, which the app does not send if the user cannot see them. */
function rowsIn(ctx: AnswerContext, { detailFields = [] }: WorkflowField, given: unknown, stored: unknown) {
  const [rows, before] = [given, stored].map((list) => (Array.isArray(list) ? (list as Input[]) : []))
  const earlier = earlierRows(
    before,
    rows,
    (old, row) => detailFields.filter(({ id }) => isNotBlank(row[id]) && same(row[id], old[id])).length,
  )
  return rows.map((row, i) =>
    Object.fromEntries(
      detailFields.map((field) => {
        const { id, isPrivate } = field
        const all = before.map((old) => old[id])
        return [id, isPrivate && !ctx.isLeader ? (all[earlier[i]] ?? '') : answerIn(ctx, field, row[id], all)]
      }),
    ),
  )
}

/** Refuses a form whose files do not contain the id of their project, and a new project with an empty link. */
export function needWellFormed(project: Pick<Project, 'id' | 'configId'>, posted: unknown, isNew = false) {
  const given = recordIn(posted ?? {}, '项目表单')
  for (const { id, type, label } of templateOf(project).fields) {
    if (type === FIELD_TYPE.link && isNew && given[id] === '') refuse(`${label}有误`)
    if (!isFileField({ fieldType: type })) continue
    const files = postedAttachments(given[id] || []) as { data3?: unknown }[]
    if (files.some(({ data3 }) => !same(data3, project.id))) refuse(`${label}的附件不属于该项目`)
  }
}

/** Returns the posted answers, ready to store. `isOpen` can limit the fields that the user may fill in. */
export function answersIn(
  ctx: Context,
  project: Pick<Project, 'id' | 'configId' | 'data'>,
  posted: unknown,
  isLeader: boolean,
  isOpen: (id: string) => boolean = () => true,
) {
  const given = (typeof posted === 'object' && posted ? posted : {}) as Input
  return Object.fromEntries(
    flat(templateOf(project).fields)
      .filter(({ id }) => id !== PROJECT_NAME && given[id] !== undefined && isOpen(id))
      .filter(({ isPrivate }) => !isPrivate || isLeader)
      .map((field) => [
        field.id,
        answerIn({ ...ctx, project, isLeader }, field, given[field.id], [project.data[field.id]]),
      ]),
  )
}

const isMissing = (value: unknown) => value === undefined || value === '' || (Array.isArray(value) && !value.length)

/** Refuses answers in which a required field is empty. `isAsked` limits the fields that are checked. */
export function needComplete(
  { configId, data }: Pick<Project, 'configId' | 'data'>,
  isAsked: (field: WorkflowField) => boolean = () => true,
) {
  const lacks = (fields: WorkflowField[], values: Input): boolean =>
    fields.some((field) => {
      const value = values[field.id]
      if (field.id === PROJECT_NAME || !isAsked(field)) return false
      if (field.type === GROUP_TYPE.rows)
        return ((value || []) as Input[]).some((row) => lacks(field.detailFields!, row))
      // New projects may leave multiple-choice fields empty, although they are required.
      return (
        (!!field.required && field.type !== FIELD_TYPE.options && isMissing(value)) ||
        (field.type === FIELD_TYPE.answer && value === '1' && lacks(field.detailFields!, values))
      )
    })
  if (lacks(templateOf({ configId }).fields, data)) refuse('请完善带*项')
}
