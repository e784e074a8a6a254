import type { Values } from '@/fields/field'
import type { WorkflowId } from '@/shared/codes'

/**
 * The answers of a new project, whose files say which project they belong to. Its name is entered last, and files of a restored
 * draft were uploaded for an id that the server has replaced since.
 */
export const withProject = (data: Values, id: WorkflowId, workflowName: string): Values =>
  JSON.parse(JSON.stringify(data), (_, value) =>
    value?.dicKey
      ? { ...value, originName: workflowName, data4: workflowName, businessId: id, newBusinessId: id, data3: id }
      : value,
  )
