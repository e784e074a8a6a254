/** The nodes of a project's plan: tasks, and approvals to launch. */
import { withBreaks } from '@/shared/markup'
import type { World } from '../store/world'
import { launches, type Launch } from './plan'
import type { Project } from './project'
import { tasks, type Task } from './task'

export type PlanNode = Task | Launch

export const isTask = (node: PlanNode): node is Task => 'taskContent' in node

/** Returns the name of a node, without line breaks. */
export const nodeName = (node: PlanNode) =>
  isTask(node) ? withBreaks(node.taskContent).replaceAll('\n', ' ') : node.nodeName

/** Returns the nodes of a project's plan in order. */
export const nodesOf = (world: World, { id }: Pick<Project, 'id'>): PlanNode[] =>
  [...world.table(tasks).where('workflowId', id), ...world.table(launches).where('workflowId', id)].sort(
    (a, b) => a.sort - b.sort,
  )
