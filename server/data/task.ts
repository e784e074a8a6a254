import dayjs from 'dayjs'
import { date, fieldsOf, files, keysOf, lines, notInLists, pictures, relation, select, system, text } from '../fields'
import { Random } from '../random'
import type { Module } from '../records'
import type { Stored } from '../table'
import { COLLEAGUES, ENGINEERS, ownFirm } from './people'
import { products } from './product'

/** A task with its node in a project's plan; the two share one id here. */
export interface Task extends Stored {
  taskContent: string
  workflowName: string
  workflowId: number
  workflowRelId: number
  taskExecutor: number
  participants: number[]
  taskState: string
  taskPriority: string
  labelColor: string
  previewStartDate: string
  previewOvertimeDate: string
  taskRemark: string
  /** 1: only those who take part may see it. */
  ifHide: number
}

const STATES = ['未开始', '进行中', '已完成', '已放弃']
const PRIORITIES = ['普通', '紧急', '非常紧急']
const COLOURS = ['灰', '蓝', '绿', '青', '紫', '黄', '红', '湖蓝']
const WORK = ['确认规格书', '制作评估板', '高低温测试', '整理物料清单', '送样跟进', '安规资料准备', '小批量试产', '失效分析']

const numbered = (names: string[]) => names.map((dicValue, i) => ({ dicKey: String(i), dicValue }))
const notFiltered = { isFilterField: '0' }

const fields = fieldsOf('1011', [
  text('taskContent', '任务标题', { ifRequired: '1' }),
  select('labelColor', '颜色', [1], { dictionaryList: numbered(COLOURS) }),
  text('workflowName', '所属项目', system),
  select('taskState', '任务状态', [2], { ...system, dictionaryList: numbered(STATES) }),
  select('taskPriority', '优先级', [3, ...PRIORITIES]),
  relation('taskExecutor', 'taskExecutorName', '执行人', 'user'),
  text('participatorList', '参与人', { ...system, ...notFiltered }),
  date('previewStartDate', '计划开始', system),
  date('previewOvertimeDate', '计划完成', system),
  lines('taskRemark', '备注'),
  pictures('taskImage', '图片', notInLists),
  files('taskAttachment', '附件', notInLists),
])

const MASK = '******'
const masked = Object.fromEntries([...fields.flatMap(({ formCode, tableCode }) => [formCode, tableCode]), 'nodeState'].map((key) => [key, MASK]))

export const tasks: Module<Task> = {
  code: '1011',
  title: 'taskContent',
  fields,
  also(task, { world, user }) {
    if (task.ifHide && ![task.createUser, task.taskExecutor, ...task.participants].includes(user.id)) return masked
    return {
      workflowId: task.workflowId,
      workflowRelId: task.workflowRelId,
      // The colour itself, not its name.
      labelColor: task.labelColor,
      nodeState: ['WAITING', 'DOING', 'FINISH', 'FINISH'][Number(task.taskState)],
      participatorList: task.participants.map((id) => ({ participatorName: world.person(id)?.nickname })),
    }
  },
  sample(world) {
    const random = new Random('tasks')
    const models = world.table(products).all()
    const key = keysOf('1011')
    return world.times(90 * world.scale, 150, random).map((createTime) => {
      const project = random.whole(1, 12)
      const start = dayjs(createTime).add(random.whole(1, 5), 'day')
      return {
        accKey: ownFirm.accKey,
        createUser: random.pick(ENGINEERS),
        createTime,
        taskContent: random.pick(WORK),
        workflowName: `${models[project].productModel}导入项目`,
        workflowId: project,
        workflowRelId: project,
        taskExecutor: random.pick(ENGINEERS),
        participants: random.some(COLLEAGUES, random.whole(0, 3)),
        taskState: String(random.whole(0, 2)),
        taskPriority: key(3, random.whole(1, PRIORITIES.length)),
        labelColor: String(random.whole(0, 7)),
        previewStartDate: start.format('YYYY-MM-DD 09:00:00'),
        previewOvertimeDate: start.add(random.whole(2, 20), 'day').format('YYYY-MM-DD 18:00:00'),
        taskRemark: '',
        ifHide: random.chance(0.1) ? 1 : 0,
      }
    })
  },
}
