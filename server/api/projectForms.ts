/** The form of a project, which its template defines. */
import { GROUP_TYPE } from '@/shared/fieldConf'
import { PROJECT_NAME } from '@/shared/nodes'
import { isLeaderType } from '@/shared/taskRights'
import { MASK } from '@/shared/masks'
import { memberTypeOf, type Project } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import type { WorkflowField } from '../data/templateParts'
import type { Context } from '../store/area'
import { withFileUrls } from '../store/attachments'
import { ADMIN_ROLE } from '../store/firm'
import { titlesOf } from '../store/module'
import type { StoredFile } from '../store/table'

/** Whether the user leads a project, as its owner, its sub-owners and all administrators do. */
export const leads = (project: Project, { user }: Pick<Context, 'user'>) =>
  user.roleId === ADMIN_ROLE || isLeaderType(memberTypeOf(project, user))

/** Returns the form of a project with its answers. Private ones are masked for users who do not lead the project. */
export function formOf(ctx: Context, project: Project) {
  const titles = titlesOf(ctx)
  const isLeader = leads(project, ctx)
  const answers: Project['data'] = { ...project.data, [PROJECT_NAME]: project.workflowName }
  const isHidden = ({ isPrivate }: WorkflowField) => !!isPrivate && !isLeader
  const privacy = (field: WorkflowField) => ({ isPrivate: isHidden(field) ? '1' : '0' })

  /** Returns an answer as the app shows it: files with their URLs, and linked records by their titles. */
  function shownValue(field: WorkflowField, value: unknown, inRow = false): unknown {
    if (isHidden(field)) return MASK
    if (field.type === GROUP_TYPE.rows) {
      return (value as Project['data'][]).map((row) =>
        Object.fromEntries(
          field.detailFields!.map((below) => [below.id, shownValue(below, row[below.id] ?? '', true)]),
        ),
      )
    }
    if (Array.isArray(value)) return withFileUrls(value as StoredFile[], ctx)
    if (!field.businessCode || value === '') return value
    const title = titles(field.businessCode, value as number)
    return inRow ? `${title},${value}` : title
  }

  const data: Record<string, unknown> = {}
  function fieldReply({ detailFields, ...field }: WorkflowField): object {
    const value = answers[field.id] ?? ''
    if (field.id in answers) data[field.id] = shownValue({ ...field, detailFields }, value)
    const shown = data[field.id] ?? (isHidden(field) ? MASK : '')
    return {
      ...field,
      configFieldId: field.id,
      ...privacy(field),
      value1: Array.isArray(shown) ? '' : String(shown),
      value2: field.businessCode && !isHidden(field) ? value : '',
      // Fields in repeated rows have no single answer; `data` contains the rows.
      detailFields:
        field.type === GROUP_TYPE.rows
          ? detailFields!.map((below) => ({ ...below, configFieldId: below.id, ...privacy(below) }))
          : detailFields?.map(fieldReply),
    }
  }
  return { fields: templateOf(project).fields.map(fieldReply), formData: { data } }
}
