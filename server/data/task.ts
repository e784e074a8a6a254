import { same } from '@/shared/codes'
import { keysOf } from '@/shared/dictionaries'
import { TASKS } from '@/shared/modules'
import { TASK_STATE, type NodeState, type TaskFieldAuthority } from '@/shared/nodes'
import { isLeaderType } from '@/shared/taskRights'
import {
  date,
  early,
  earlyName,
  fieldsOf,
  files,
  lines,
  notInLists,
  number,
  pictures,
  relation,
  select,
  system,
  text,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import type { New, Stored } from '../store/table'
import type { World } from '../store/world'
import { boardPicture, measurements } from './details'
import { plannedNodes, type PlannedNode } from './plan'
import { products } from './product'
import { maySeeProject, memberFor, membersOf, memberTypeOf, projects, type Project } from './project'
import { fieldId } from './templateParts'

/** A task, which is also a node of its project's plan: `id` is the task's id, `nodeId` the node's. */
export interface Task extends Stored, PlannedNode {
  taskContent: string
  taskExecutor: number
  participants: number[]
  /** Follows from the state of the node. */
  taskState: string
  taskPriority: string
  labelColor: string
  labelTag: string
  taskRemark: string
  /** 1: only participants and project owners can see the task. */
  ifHide: number
  /** 1: the task cannot be finished without a picture, or a file. */
  taskPictureType: number
  taskAttachmentType: number
  authorities: TaskFieldAuthority[]
}

const STATES = ['未开始', '进行中', '已完成', '已放弃']
const PRIORITIES = ['普通', '紧急', '非常紧急']
const TAGS = ['客户催办', '等待物料', '需要复测']
const COLOURS = ['灰', '蓝', '绿', '青', '紫', '黄', '红', '湖蓝']
const REMARKS = ['结果请同步给客户联系人。', '测试条件按规格书第四章。', '物料周三到，之后开始。']

const numbered = (names: string[]) => names.map((dicValue, i) => ({ dicKey: String(i), dicValue }))
const notFiltered = { isFilterField: '0' }

/** The fields that this firm has added to its tasks. */
const customFields = [
  select('version', '调用版本', [5, '初版', '更新', '调用版本'], notInLists),
  number('boardNum', '测试板数量', 2, notInLists),
  text('testSite', '测试地点', notInLists),
  date('reportDate', '报告日期', notInLists),
]

const fields = fieldsOf(TASKS, [
  text('taskContent', '任务标题', { ifRequired: '1' }),
  select('labelColor', '颜色', [1], { dictionaryList: numbered(COLOURS) }),
  relation('workflowId', 'workflowName', '所属项目', 'workflow', system),
  select('taskState', '任务状态', [2], { ...system, ...early, dictionaryList: numbered(STATES) }),
  select('taskPriority', '优先级', [3, ...PRIORITIES]),
  select('labelTag', '标签', [4, ...TAGS]),
  relation('taskExecutor', 'taskExecutorName', '执行人', 'user', earlyName),
  text('participatorList', '参与人', { ...system, ...notFiltered }),
  date('previewStartDate', '计划开始', system),
  date('previewOvertimeDate', '计划完成', { ...system, ...early }),
  lines('taskRemark', '备注'),
  pictures('taskImage', '图片', notInLists),
  files('taskAttachment', '附件', notInLists),
  text('nodeState', '节点状态', { ...system, ...notInLists, ...notFiltered, isShowField: '0', isDetailField: '0' }),
  ...customFields,
])

export const customTaskFields = fields.filter(({ formCode }) =>
  customFields.some((field) => field.formCode === formCode),
)

/** Returns the states of node and task, which must match. */
export const statesFor = (nodeState: NodeState) => ({
  nodeState,
  taskState:
    nodeState === 'FINISH'
      ? TASK_STATE.done
      : nodeState === 'DOING' || nodeState === 'SUSPEND'
        ? TASK_STATE.ongoing
        : TASK_STATE.open,
})

export const tasks: RecordModule<Task> = {
  code: TASKS,
  title: 'taskContent',
  fields,
  isVisible: ({ workflowId }, { world, user }) => maySeeProject(world.table(projects).find(workflowId)!, user),
  // Users who may make the task public can still see it.
  isPrivate: ({ ifHide, workflowId, createUser, taskExecutor, participants }, { world, user }) =>
    !!ifHide &&
    ![createUser, taskExecutor, ...participants].includes(user.id) &&
    !isLeaderType(memberTypeOf(world.table(projects).find(workflowId)!, user)),
  // Mentions refer to a task by its node.
  recordOfPart: (nodeId, { world, user }) =>
    world
      .table(tasks)
      .ofFirm(user.accKey)
      .find((task) => same(task.nodeId, nodeId))?.id,
  extras: ({ labelColor, participants }, { world }) => ({
    // The app needs the key of the colour, not its name.
    labelColor,
    participatorList: participants.map((id) => ({ participatorName: world.nameOf(id) })),
  }),
  sample: (world) =>
    world
      .table(projects)
      .all()
      .flatMap((project) => plannedTasks(world, project)),
}

/** Returns the tasks of a project's template. */
export function plannedTasks(world: World, project: Project): New<Task>[] {
  const random = new Random(`tasks ${project.id}`)
  const key = keysOf(TASKS)
  // Not every template has a field for the product, and the product may have been deleted.
  const product = world.table(products).find(project.data[fieldId('product')])
  return plannedNodes(world, project, 'TASK').map(({ template, planned }) => {
    const { name, by, taskPictureType = 0, taskAttachmentType = 0, authorities = [] } = template
    const taskExecutor = memberFor(project, by)
    const others = membersOf(project)
      .map(({ participator }) => participator)
      .filter((id) => id !== taskExecutor)
    const isDone = planned.nodeState === 'FINISH'
    return {
      taskContent: [product?.productModel, name].filter(Boolean).join(' '),
      taskExecutor,
      participants: random.some(others, random.whole(0, 2)),
      taskPriority: key(3, random.whole(1, PRIORITIES.length)),
      labelColor: String(random.whole(0, COLOURS.length - 1)),
      labelTag: random.chance(0.2) ? key(4, random.whole(1, TAGS.length)) : '',
      taskRemark: random.chance(0.2) ? random.pick(REMARKS) : '',
      // Milestones are never private, since project lists name them.
      ifHide: !template.isMilestone && random.chance(0.1) ? 1 : 0,
      taskPictureType,
      taskAttachmentType,
      authorities,
      bizAttachmentList: [
        ...(isDone && taskPictureType ? [boardPicture(world, random, 'taskImage', taskExecutor, planned.endDate)] : []),
        ...(isDone && taskAttachmentType
          ? [measurements(world, random, 'taskAttachment', taskExecutor, planned.endDate)]
          : []),
      ],
      ...statesFor(planned.nodeState),
      ...planned,
    }
  })
}
