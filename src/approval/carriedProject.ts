/** What launches and approvers' changes send alike of the projects within a form. */
import type { FieldState } from '@/fields/fieldStates'
import { CARRIED_FILE_TYPE } from '@/shared/attachments'
import { WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import type { ApprovalField } from './records'
import type { FileTags } from './written'

/** The name of a project, if the form contains it. */
export const nameIn = (inputs: FieldState[]) =>
  inputs.find(({ field }) => field.key === PROJECT_NAME)?.value as string | undefined
export const knownName = (inputs: FieldState[]) =>
  nameIn(inputs) === undefined ? {} : { workflowName: nameIn(inputs) }
export const namesOf = (workflowName: string) => ({ workflowName, workflowTitleName: workflowName })

/** Marks files as those of a project's fields, so that they appear among the project's files. */
export const PROJECT_FILE = { businessCode: WORKFLOWS, fileSource: '字段', uploadMode: '项目字段' }

/** New files of a linked project name the project that they belong to. */
export function linkedFileTags({ workflowConfigId }: ApprovalField, templateName = '', title = ''): FileTags {
  const tags = {
    ...PROJECT_FILE,
    fileType: CARRIED_FILE_TYPE.file,
    originName: title,
    data1: workflowConfigId,
    data2: templateName,
    data3: '',
    data4: title,
  }
  return ({ id }) => (id ? {} : tags)
}
