/*
 * Finds a task for a request and works out what the user may do with it. The lookup goes from the
 * user's firm to the read permission and then to the project, whose membership and state feed into
 * the rights. Handlers pass single rights from the result to `needRight` before they change
 * anything.
 */
import { isLeaderType, taskRights, type TaskRights } from '@/shared/taskRights'
import { memberTypeOf, projects, type Project } from '../data/project'
import { tasks, type Task } from '../data/task'
import type { Context } from '../store/area'
import { refuse } from '../store/outcome'
import { recordsOf } from '../store/records'

interface RequestedTask {
  task: Task
  project: Project
  rights: TaskRights
}

/** Returns the requested task with its project and the user's rights; refuses if they cannot read the task. */
export function requestedTask(ctx: Context, isWanted: (task: Task) => boolean): RequestedTask {
  const { world, user } = ctx
  // Searches only the user's own firm, so a task of another firm is reported as missing and not as
  // forbidden.
  const task = world.table(tasks).ofFirm(user.accKey).find(isWanted) ?? refuse('任务不存在或已被删除')
  if (!recordsOf<Task>(ctx, tasks.code).canRead(task)) refuse('您没有查看任务的权限')
  const project = world.table(projects).find(task.workflowId)!
  return { task, project, rights: taskRightsOf(ctx, task, project) }
}

/**
 * The roles do not exclude each other: a creator can also be executor and participant. The state
 * of the project is added because it is not stored on the task.
 */
export function taskRightsOf({ user }: Context, task: Task, project: Project) {
  const roles = {
    isLeader: isLeaderType(memberTypeOf(project, user)),
    isExecutor: task.taskExecutor === user.id,
    isCreator: task.createUser === user.id,
    isParticipant: task.participants.includes(user.id),
  }
  return taskRights(roles, { ...task, workflowState: project.workflowState })
}

/**
 * Takes a right that is already worked out; when it is false, `refuse` ends the request, so
 * handlers need no branch of their own.
 */
export const needRight = (isAllowed: boolean) => isAllowed || refuse('您没有此操作的权限')
