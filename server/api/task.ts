/*
 * The handlers let users create, start, finish, edit, assign, reschedule, delete and urge tasks,
 * and list the projects where tasks can be added. Most begin by looking up the task together with
 * its project and the user's rights, then check the request, and only then write. They count on
 * `refuse` never returning: the code after a failed check assumes that the check passed. Changes
 * of state go through the plan helpers, so that later tasks can follow, and messages tell the
 * people concerned.
 */
import { urgeApproval } from '../data/approvalMessages'
import { nodesOf } from '../data/planNodes'
import { same } from '@/shared/codes'
import { MESSAGE } from '@/shared/messages'
import { checkTaskFinishable, PROJECT_STATE, TASK_ROLE, TASK_STATE } from '@/shared/nodes'
import { defaultFieldCodeTable } from '@/shared/taskFields'
import type { TaskRights } from '@/shared/taskRights'
import { approvals, type Approval } from '../data/approval'
import { memberTypeOf, projects, type Project } from '../data/project'
import { customTaskFields, tasks, type Task } from '../data/task'
import { area, type Context, type Input } from '../store/area'
import { checkPeriod, dateIn, recordsIn, searchIn, textIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { readOnly, recordsOf } from '../store/records'
import { edit } from '../store/transaction'
import { continuePlan, finish, sendNodeMessage } from './planProgress'
import { projectBy } from './project'
import { moveTo } from './projectPlans'
import { needRight, requestedTask } from './taskRights'
import { logEvent } from './trends'
import { WORK_TIME } from './workflow'

/**
 * A task has two ids: its own and that of its node in the plan. `key` names the input field that
 * carries the id, as requests differ in this. `same` is used because forms post ids as texts.
 */
const taskById = (ctx: Context, key = 'id') => requestedTask(ctx, ({ id }) => same(id, ctx.input[key]))
const taskByNode = (ctx: Context, key = 'nodeId') => requestedTask(ctx, ({ nodeId }) => same(nodeId, ctx.input[key]))

/**
 * States without an entry, such as ongoing, let the task move.
 */
const STOPPED: Record<string, string | undefined> = {
  [PROJECT_STATE.notStarted]: '项目尚未开始',
  [PROJECT_STATE.paused]: '项目已暂停',
  [PROJECT_STATE.archived]: '项目已归档无法修改任务状态',
}

/**
 * Returns the task whose state the user wants to change; refuses if they do not carry it out, or if its project is not
 * in progress.
 */
function taskToMove(ctx: Context) {
  const { task, project } = taskByNode(ctx)
  // Comes before the check of the project, so users other than the executor get this answer even
  // in an archived project.
  if (task.taskExecutor !== ctx.user.id) refuse('只有执行者可以修改任务状态')
  const reason = STOPPED[project.workflowState]
  if (reason) refuse(reason)
  return { task, project }
}

/** Returns the users who are notified about the progress of a task. */
const interestedUsers = ({ createUser, participants }: Task, { chargeUser }: Project) => [
  chargeUser,
  createUser,
  ...participants,
]

/**
 * Returns the id from the user's record and not the posted value, so a text from a form never gets
 * into a task. Unknown users and users outside the project get the same refusal.
 */
const memberOf = (ctx: Context, project: Project, userId: unknown) => {
  const user = ctx.world.user(userId)
  return user && memberTypeOf(project, user) ? user.id : refuse('请选择项目成员')
}

area('workflow/link/node')
  .postForm('start', (ctx) => {
    const { task, project } = taskToMove(ctx)
    // Only WAITING passes. NOTBEGIN means that earlier nodes are still open; any other state is
    // reported as already started.
    if (task.nodeState !== 'WAITING') refuse(task.nodeState === 'NOTBEGIN' ? '前面的节点尚未完成' : '任务已经开始')
    // `moveTo` returns the task for writing, so the start date is set on the same record as the
    // new state.
    Object.assign(moveTo(task, 'DOING'), { startDate: ctx.world.now() })
    logEvent(ctx, project, 'taskStarted', { task })
    sendNodeMessage(ctx, project, task, MESSAGE.taskStarted, interestedUsers(task, project), '任务已开始')
    ctx.world.notices.sendChange([ctx.user.id])
    return done('任务已开始')
  })
  .postForm('finishTaskNode', (ctx) => {
    const { task, project } = taskToMove(ctx)
    if (task.nodeState !== 'DOING') refuse(task.nodeState === 'FINISH' ? '任务已经完成' : '任务尚未开始')
    // The check expects a node with its task nested inside. Here one record holds both, so it is
    // passed at both levels.
    const missing = checkTaskFinishable({ ...task, task: { ...task } })
    if (missing) refuse(missing)
    logEvent(ctx, project, 'taskFinished', { task })
    finish(ctx, project, task)
    sendNodeMessage(ctx, project, task, MESSAGE.taskFinished, interestedUsers(task, project), '任务已完成')
    ctx.world.notices.sendChange([ctx.user.id])
    return done('任务已完成')
  })
  .postForm('deleteTaskNode', (ctx) => {
    const { task, project, rights } = taskByNode(ctx)
    needRight(rights.manage)
    ctx.world.table(tasks).remove(task)
    logEvent(ctx, project, 'taskDeleted', { task })
    // The task is already out of the table at this point, so the plan goes on without it and does
    // not wait for a deleted task.
    continuePlan(ctx, project)
    return done('删除成功')
  })
  .post('changeTaskNodeWithAdventure', (ctx) => {
    // This request sends the node's id under the name `id`.
    const { task, rights } = taskByNode(ctx, 'id')
    const { startDate, endDate } = ctx.input
    // One request moves one date. If both are posted, the start wins, and the end is neither
    // checked nor saved.
    needRight(startDate ? rights.start : rights.end)
    const date = dateIn(startDate || endDate, '时间') || refuse('请选择时间')
    // Compares the new date with the stored opposite one. With a stored start of 2040-01-03
    // 09:00:00, a new end of 2040-01-02 18:00:00 is refused.
    checkPeriod(startDate ? date : task.previewStartDate, startDate ? task.previewOvertimeDate : date)
    Object.assign(edit(task), startDate ? { previewStartDate: date } : { previewOvertimeDate: date })
    return done('修改成功')
  })
  /**
   * Returns the default end for the chosen start of a new task, or the default start for its end: both are on the same
   * day.
   */
  .post('changeTaskDateOnCreate', ({ input }) => {
    // Nothing is saved here. The first ten characters are the day, so a start of 2040-01-03
    // 14:30:00 gives 2040-01-03 with the end of the working day. A posted start takes precedence
    // over an end.
    const [start, end] = [dateIn(input.startDateTime, '时间'), dateIn(input.endDateTime, '时间')]
    return start
      ? `${start.slice(0, 10)} ${WORK_TIME.workEndTime}:00`
      : end && `${end.slice(0, 10)} ${WORK_TIME.workStartTime}:00`
  })
  .post('newTaskNode', (ctx) => {
    const { world, user, input } = ctx
    const project = projectBy(ctx, input.projectId)
    if (project.workflowState === PROJECT_STATE.archived) refuse('项目已归档，不能新增任务')
    // The stage is looked up within this project, so the id of another project's stage is refused.
    const link = project.links.find(({ id }) => same(id, input.workflowLinkId)) ?? refuse('环节不存在或已被删除')
    const taskContent = textIn(input.taskContent, '任务内容')
    // The tags and white space are removed only for this check; the task keeps the text as it was
    // posted.
    if (!taskContent.replace(/<br>|\s/g, '')) refuse('请输入任务内容')
    const dates = {
      previewStartDate: dateIn(input.startTime, '时间'),
      previewOvertimeDate: dateIn(input.endTime, '时间'),
    }
    checkPeriod(dates.previewStartDate, dates.previewOvertimeDate)
    // One participant from outside the project refuses the whole task. Duplicates are dropped when
    // the record is built.
    const participants = recordsIn(input.projectTaskParticipatorList, '参与人').map(({ participator }) =>
      memberOf(ctx, project, participator),
    )

    // The executor is checked while the argument is built, so a refusal leaves no record behind.
    // An executor of 0 means that nobody has the task yet. `sort` is the number of nodes before
    // the addition: in a plan of five nodes the new one gets 5.
    const task = world.table(tasks).add({
      accKey: user.accKey,
      createUser: user.id,
      createTime: world.now(),
      nodeId: world.nextId(),
      workflowId: project.id,
      workflowLinkId: link.id,
      sort: nodesOf(world, project).length,
      taskContent,
      participants: [...new Set(participants)],
      taskExecutor: input.taskExecutor ? memberOf(ctx, project, input.taskExecutor) : 0,
      ...({
        fromConfig: '0',
        isMilestone: '0',
        points: [],
        nodeState: 'NOTBEGIN',
        taskState: TASK_STATE.open,
      } as const),
      ...dates,
      startDate: '',
      endDate: '',
      taskPriority: '',
      labelColor: '',
      labelTag: '',
      taskRemark: '',
      taskPictureType: 0,
      taskAttachmentType: 0,
      ifHide: same(input.ifHide, 1) ? 1 : 0,
      authorities: recordsIn(input.authorities, '字段权限').map(({ fieldCode, authority }) => ({
        fieldCode: textIn(fieldCode, '字段权限', 100),
        authority: textIn(authority, '字段权限', 10),
      })),
    })
    logEvent(ctx, project, 'taskAdded', { task })
    // In an ongoing project the task can be started at once, without waiting for the nodes before
    // it. In other projects it stays NOTBEGIN.
    if (project.workflowState === PROJECT_STATE.ongoing) {
      moveTo(task, 'WAITING')
      sendNodeMessage(ctx, project, task, MESSAGE.taskWaiting, [task.taskExecutor], '任务待开始')
    }
    return done('新增成功')
  })

/** The right that a change of each field requires. All users who can read a task can change the firm's own fields. */
const RIGHTS: Record<string, keyof TaskRights | undefined> = {
  taskContent: 'title',
  ifHide: 'manage',
  bizAttachmentVoList: 'fields',
  ...Object.fromEntries(defaultFieldCodeTable.map((code) => [code, 'fields'])),
}
/**
 * Reads the list on each call, so a changed set of fields takes effect at once.
 */
const isCustom = (key: string) => customTaskFields.some(({ formCode }) => formCode === key)

/** The app sends the texts of the firm's own options, which may equal the key of another one. */
const withOptionKeys = (posted: Input): Input => ({
  ...posted,
  ...Object.fromEntries(
    customTaskFields.flatMap(({ formCode, dictionaryList }) => {
      // Compares with the texts of the options and never with their keys. A value that matches no
      // text is passed on as posted.
      const option = dictionaryList?.find(({ dicValue }) => dicValue === posted[formCode])
      return option ? [[formCode, option.dicKey]] : []
    }),
  ),
})

readOnly('projectTask', tasks)
  .post('edit', (ctx) => {
    const { task, rights } = taskById(ctx)
    const { ifHide } = ctx.input
    // `id` and `projectId` say which task is meant and are no changes.
    const changed = Object.keys(ctx.input).filter((key) => key !== 'id' && key !== 'projectId')
    // All fields are checked before the first write, so one forbidden field refuses the whole
    // edit. A field that is neither the firm's own nor listed in `RIGHTS` is refused for everyone.
    for (const key of changed) needRight(isCustom(key) || (!!RIGHTS[key] && rights[RIGHTS[key]]))
    ctx.change(task, withOptionKeys(ctx.input))
    // Whatever is posted becomes 1 or 0. An absent field leaves the setting alone.
    if (ifHide !== undefined) edit(task).ifHide = same(ifHide, 1) ? 1 : 0
    return done('修改成功')
  })
  .get(':projectId/:taskId/queryTaskParticipator', (ctx) => {
    // The executor comes first, if there is one. A user who is also a participant is listed twice,
    // once for each role.
    const { taskExecutor, participants } = taskById(ctx, 'taskId').task
    return [
      ...(taskExecutor ? [[taskExecutor, TASK_ROLE.executor]] : []),
      ...participants.map((id) => [id, TASK_ROLE.participant]),
    ].map(([participator, participatorRole]) => ({
      participator,
      participatorRole,
      participatorName: ctx.world.nameOf(participator),
      participatorPortrait: ctx.fileUrl(ctx.world.user(participator)?.portraitUrl ?? ''),
    }))
  })
  .postForm('addTaskParticipator', (ctx) => {
    const { task, project, rights } = taskById(ctx, 'taskId')
    const userId = memberOf(ctx, project, ctx.input.participator)
    // Every role other than executor is treated as participant. Adding someone again changes
    // nothing, as the set drops duplicates.
    if (!same(ctx.input.participatorRole, TASK_ROLE.executor)) {
      needRight(rights.participants)
      edit(task).participants = [...new Set([...task.participants, userId])]
      return done('操作成功')
    }
    // Another user may have claimed the task first.
    if (!rights.executor && task.taskExecutor) refuse('任务已有执行者')
    // Users with the executor right can appoint any member; those who may only claim can name
    // nobody but themselves.
    needRight(rights.executor || (rights.claim && userId === ctx.user.id))
    edit(task).taskExecutor = userId
    // Only a task that is ready to start is announced to its new executor.
    if (task.nodeState === 'WAITING') sendNodeMessage(ctx, project, task, MESSAGE.taskWaiting, [userId], '任务待开始')
    return done('操作成功')
  })
  .postForm('removeTaskParticipator', (ctx) => {
    const { task, rights } = taskById(ctx, 'taskId')
    needRight(rights.participants)
    // An id that is not in the list changes nothing. The executor is stored separately and is not
    // affected.
    edit(task).participants = task.participants.filter((id) => !same(id, ctx.input.participator))
    return done('操作成功')
  })
  /** Reminds the user who carries out a task, or the approvers of an approval. */
  .post('sendUrge', (ctx) => {
    // An approval id decides the case; a node id in the same request is then ignored.
    if (ctx.input.approvalId) {
      urgeApproval(ctx, recordsOf<Approval>(ctx, approvals.code).one(ctx.input.approvalId))
      return done('您已发送催办')
    }
    // No right is required beyond reading the task, so another member can urge the executor.
    const { task, project } = taskByNode(ctx)
    if (!['WAITING', 'DOING'].includes(task.nodeState) || project.workflowState !== PROJECT_STATE.ongoing)
      refuse('任务不在进行中')
    if (!task.taskExecutor) refuse('任务还没有执行者')
    sendNodeMessage(ctx, project, task, MESSAGE.urge, [task.taskExecutor], '有人催办', {
      title: `${ctx.user.nickname}催您尽快处理任务`,
      businessCode: tasks.code,
    })
    return done('您已发送催办')
  })

area('businessConf')
  /** Returns the fields of tasks: the built-in ones and the firm's own. */
  .get('selectListByTaskField', () =>
    tasks.fields.filter(({ formCode }) => defaultFieldCodeTable.includes(formCode) || isCustom(formCode)),
  )

area('workflow')
  /**
   * Returns where the user can add tasks: their projects of a template, and with `getProject` the stages of one of
   * them.
   */
  .post('getProjectByConfigIdForUser', (ctx) => {
    // A membership type serves both as the condition for listing a project and as the `power` that
    // is returned.
    const { configId, workflowName } = ctx.input
    const isFound = searchIn(workflowName)
    return recordsOf<Project>(ctx, projects.code)
      .all()
      .filter(
        (project) =>
          same(project.configId, configId) && isFound(project.workflowName) && memberTypeOf(project, ctx.user),
      )
      .map((project) => ({
        id: project.id,
        workflowName: project.workflowName,
        workflowState: project.workflowState,
        power: memberTypeOf(project, ctx.user),
      }))
  })
  .post('getProject', (ctx) => {
    // The project is requested by its `id`, but the reply carries `relId`, which the tests post as
    // `projectId` when they add a task. The ids in `linkList` are the possible values of
    // `workflowLinkId`.
    const { relId, plannedBeginDate, chargeUser, links } = recordsOf<Project>(ctx, projects.code).one(
      ctx.input.workflowId,
    )
    return { relId, plannedBeginDate, chargeUser, linkList: links }
  })
