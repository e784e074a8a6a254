/** Tasks, and approvals required by projects, that wait for a user of the test. */
import type { Page } from '@playwright/test'
import { PROJECT_STATE, TASK_STATE } from '@/shared/nodes'
import { launches } from '../server/data/plan'
import { maySeeProject, projects } from '../server/data/project'
import { tasks, type Task } from '../server/data/task'
import type { World } from '../server/store/world'
import type { ParamsOf } from '../src/kit/pages'
import { expect, openWin, sample, window } from './app.ts'

export const ongoingProject = (world: World) =>
  sample(world, projects, ({ workflowState }) => workflowState === PROJECT_STATE.ongoing)

/** Lets an approval in the plan of an ongoing project wait for a user to launch it. */
export function waitingLaunch(world: World, starterId: number) {
  const launch = sample(world, launches, ({ workflowId }) => {
    const project = world.table(projects).find(workflowId)!
    return project.workflowState === PROJECT_STATE.ongoing && maySeeProject(project, world.user(starterId)!)
  })
  return Object.assign(launch, { nodeState: 'WAITING', starterId, approvalId: undefined })
}

export const TASK = '复测温升'
export const myTask = (world: World) => sample(world, tasks, ({ taskContent }) => taskContent === TASK)

/** Opens a task that the user has created and carries out. `given` changes it. */
export async function openTask(page: Page, world: World, given: Partial<Task> = {}) {
  const { id: workflowId, relId: projectId } = ongoingProject(world)
  const task = myTask(world) ?? sample(world, tasks, (each) => each.workflowId === workflowId)
  const nothingRequired = { taskPictureType: 0, taskAttachmentType: 0, authorities: [] }
  const mine = { taskContent: TASK, createUser: 101, taskExecutor: 101, fromConfig: '0' }
  Object.assign(task, { nodeState: 'DOING', taskState: TASK_STATE.ongoing, ...nothingRequired, ...mine, ...given })
  await openWin(page, 'task_detail_win', { id: task.id, projectId, newId: task.nodeId } as ParamsOf<'task_detail_win'>)
  const detail = window(page, 'task_detail_win')
  await expect(detail.getByLabel('任务标题')).toHaveValue(TASK)
  return detail
}
