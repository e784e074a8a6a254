/**
 * How approvals create and change projects: the fields are those of the project template, and answers are stored by
 * field id.
 */
import type { FieldConf } from '@/shared/fieldConf'
import { PROJECT_NAME } from '@/shared/nodes'
import type { RecordEntry, FormField } from '../data/approvalFields'
import { registerRecordKind } from '../data/approvalRecords'
import { answerText } from '../data/approvalSummary'
import { projects, type Project } from '../data/project'
import type { WorkflowField } from '../data/templateParts'
import type { Context, Input } from '../store/area'
import { isFileField } from '../store/fields'
import { textIn } from '../store/input'
import { refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import type { StoredFile } from '../store/table'
import { answersIn, needComplete } from './projectAnswers'
import { formOf, leads } from './projectForms'
import { addProject, changeProject } from './projectSaving'
import { projectTemplateBy } from './projectTemplates'

const confOf = ({ id, label, type, required }: Pick<WorkflowField, 'id' | 'label' | 'type' | 'required'>) =>
  ({ fieldId: id, formCode: id, fieldName: label, fieldType: type, ifRequired: required ?? '0' }) as FieldConf

const storedProject = ({ world }: Context, { recordId }: RecordEntry) =>
  recordId ? world.table(projects).find(recordId) : undefined

/**
 * Returns the project with the approval's changes. A new project has no owner yet; the current user counts as its
 * owner.
 */
const projectIn = (ctx: Context, entry: RecordEntry) =>
  ({
    ...(storedProject(ctx, entry) ?? {
      configId: entry.field.workflowConfigId,
      chargeUser: ctx.user.id,
      participators: [],
    }),
    data: entry.values,
    workflowName: String(entry.values[PROJECT_NAME] ?? ''),
  }) as Project

/** Returns the answers, which are nested one or two levels deep, depending on the page that posts them. */
const innerAnswers = (data: Input): Input =>
  typeof data.data === 'object' && data.data ? innerAnswers(data.data as Input) : data

const splitName = ({ [PROJECT_NAME]: workflowName, ...data }: Input) => ({
  data,
  workflowName: workflowName as string | undefined,
})

registerRecordKind(projects.code, {
  fields: ({ workflowConfigId }: FormField) =>
    projectTemplateBy(workflowConfigId).fields.flatMap((field) => [
      confOf(field),
      ...(field.detailFields ?? []).map((below) => confOf({ ...below, required: undefined })),
    ]),

  read(ctx, _, id) {
    const { id: recordId, data, workflowName } = recordsOf<Project>(ctx, projects.code).one(id)
    return { id: recordId, values: { ...data, [PROJECT_NAME]: workflowName } }
  },

  parse(ctx, entry, posted, open) {
    const { field, recordId, before, values, files } = entry
    const given = innerAnswers(posted)
    const project = storedProject(ctx, entry)
    const isOpen = (id: string) => open.some(({ fieldId }) => fieldId === id)
    const answers = answersIn(
      ctx,
      { id: Number(recordId), configId: field.workflowConfigId!, data: values },
      given,
      !project || leads(project, ctx),
      isOpen,
    )
    // The project has just been chosen: its values are still the stored ones. The form does not show their files, so
    // posted ones are added.
    if (values === before)
      for (const { formCode } of open.filter(isFileField))
        if (formCode in answers)
          answers[formCode] = [values[formCode], answers[formCode]].flatMap((list) => (list || []) as StoredFile[])
    const name = given[PROJECT_NAME] ?? given.workflowName
    return {
      values: {
        ...values,
        ...answers,
        ...(isOpen(PROJECT_NAME) && name !== undefined && { [PROJECT_NAME]: textIn(name, '项目名称', 200) }),
      },
      files,
    }
  },

  text(ctx, entry, { formCode, fieldType }) {
    const text = formOf(ctx, projectIn(ctx, entry)).formData.data[formCode] ?? ''
    return typeof text === 'object' ? '' : answerText(fieldType, String(text))
  },

  reply(ctx, entry, seen) {
    const project = projectIn(ctx, entry)
    const { fields, formData } = formOf(ctx, project)
    const ids = Object.fromEntries(
      (fields as { id: string; value2: unknown }[])
        .filter(({ value2 }) => value2)
        .map(({ id, value2 }) => [id, value2]),
    )
    // The current name is known to everybody who sees the project, a new one is a change like others.
    const isNameSeen = seen.some(({ formCode }) => formCode === PROJECT_NAME)
    const workflowName = isNameSeen ? project.workflowName : storedProject(ctx, entry)?.workflowName
    const replyWith = (data: Input) => ({
      id: entry.recordId || null,
      workflowName,
      data: Object.fromEntries(Object.entries(data).filter(([id]) => seen.some(({ formCode }) => formCode === id))),
    })
    return { texts: replyWith(formData.data), keys: replyWith({ ...formData.data, ...ids }) }
  },

  add(ctx, { field, values }) {
    const draft = { id: ctx.world.table(projects).reserve(), configId: field.workflowConfigId!, ...splitName(values) }
    needComplete(draft)
    const project = addProject(ctx, { ...draft, workflowName: draft.workflowName || refuse('项目名称为必填项') })
    return { id: project.id, files: [] }
  },

  change(ctx, entry, changed) {
    const project = storedProject(ctx, entry) ?? refuse('项目不存在或已被删除')
    const { data, workflowName } = splitName(changed)
    changeProject(ctx, project, data, workflowName)
    return []
  },
})
