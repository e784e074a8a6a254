/** The rights to change a task. The app uses them to offer actions, the server to check requests. */
import { same, type Code } from './codes'
import { MEMBER_TYPE, PROJECT_STATE, type PlannedTask, type TaskNode } from './nodes'

/** A user's roles in a task. */
export interface TaskRoles {
  /** Owner or sub-owner of the project. */
  isLeader: boolean
  isExecutor: boolean
  isCreator: boolean
  /** One of the task's participants. */
  isParticipant: boolean
}

export type TaskFacts = Pick<PlannedTask, 'nodeState'> &
  Pick<TaskNode, 'workflowState' | 'fromConfig' | 'isInRela' | 'isFirstNode'> & { taskExecutor?: Code }

export function taskRights({ isLeader, isExecutor, isCreator, isParticipant }: TaskRoles, task: TaskFacts) {
  const isDone = task.nodeState === 'FINISH'
  const isClosed = [PROJECT_STATE.paused, PROJECT_STATE.archived].some((state) => same(state, task.workflowState))
  // Creators cannot change what comes from the project's template.
  const owns = isLeader || (isCreator && !same(task.fromConfig, 1))
  const dates = !isDone && (owns || (isExecutor && !same(task.fromConfig, 1)))
  const fields = isLeader || isExecutor || isParticipant
  return {
    title: (isLeader || isExecutor || isCreator) && !isDone && !isClosed,
    /** In a chain of nodes, only the first has its own start date. */
    start: dates && (!same(task.isInRela, 1) || same(task.isFirstNode, 1)),
    end: dates,
    /** Who can choose the executor. Any user can claim a task without one. */
    executor: owns || (isExecutor && !!task.taskExecutor),
    claim: !task.taskExecutor && !owns,
    participants: isLeader || isExecutor || isCreator,
    /** Colour, priority, tag, remark, pictures and files. All users can change the firm's own fields. */
    fields,
    /** Whether the task is hidden from others, and its deletion. */
    manage: isLeader || isCreator,
  }
}

export type TaskRights = ReturnType<typeof taskRights>

/** Whether a project member is an owner or sub-owner. */
export const isLeaderType = (participatorType: unknown) =>
  same(participatorType, MEMBER_TYPE.subOwner) || same(participatorType, MEMBER_TYPE.owner)
