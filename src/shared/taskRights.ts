/** Who may change what of a task: the phone offers it, the server holds to it. */
import { same, type Code } from './codes'
import { MEMBER_TYPE, PROJECT_STATE, type PlannedTask, type TaskNode } from './nodes'

/** What somebody is to a task. */
export interface TaskRoles {
  /** Owns the project or helps to lead it. */
  isLeader: boolean
  isExecutor: boolean
  isCreator: boolean
  /** Is among its participants. */
  isParticipant: boolean
}

export type TaskFacts = Pick<PlannedTask, 'nodeState'> &
  Pick<TaskNode, 'workflowState' | 'fromConfig' | 'isInRela' | 'isFirstNode'> & { taskExecutor?: Code }

export function taskRights({ isLeader, isExecutor, isCreator, isParticipant }: TaskRoles, task: TaskFacts) {
  const isDone = task.nodeState === 'FINISH'
  const isClosed = [PROJECT_STATE.paused, PROJECT_STATE.archived].some((state) => same(state, task.workflowState))
  // What the project's template has laid down is not for its creator to change.
  const owns = isLeader || (isCreator && !same(task.fromConfig, 1))
  const dates = !isDone && (owns || (isExecutor && !same(task.fromConfig, 1)))
  const fields = isLeader || isExecutor || isParticipant
  return {
    title: (isLeader || isExecutor || isCreator) && !isDone && !isClosed,
    /** Of nodes that follow each other only the first has a start of its own. */
    start: dates && (!same(task.isInRela, 1) || same(task.isFirstNode, 1)),
    end: dates,
    /** Who carries it out is chosen by some; a task that nobody carries out can be claimed by anyone. */
    executor: owns || (isExecutor && !!task.taskExecutor),
    claim: !task.taskExecutor && !owns,
    participants: isLeader || isExecutor || isCreator,
    /** Colour, priority, tag, remark, pictures and files. The firm's own fields are for everybody. */
    fields,
    /** Who may see the task, and whether it is there at all. */
    manage: isLeader || isCreator,
  }
}

export type TaskRights = ReturnType<typeof taskRights>

/** Whether a member of a project leads it. */
export const isLeaderType = (participatorType: unknown) =>
  same(participatorType, MEMBER_TYPE.subOwner) || same(participatorType, MEMBER_TYPE.owner)
