import type { Values } from '@/fields/field'

/** Files are named after their project, whose name is written last. */
export const withProjectName = (data: Values, workflowName: string): Values =>
  JSON.parse(JSON.stringify(data), (_, value) =>
    value?.dicKey ? { ...value, originName: workflowName, data4: workflowName } : value,
  )
