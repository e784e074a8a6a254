/** A task with everything that its page shows, as loaded from the server. */
import { useForm } from '@/business/form/useForm'
import type { Field, Values } from '@/fields/field'
import { executorOf, withChanges, type TaskChanges } from '@/business/nodes/nodeActions'
import { findMembers } from '@/business/pickers/participants'
import type { Page, Requester } from '@/kit/page'
import { getUserId } from '@/kit/prefs'
import type { Options } from '@/kit/requests'
import { api, http } from '@/kit/http'
import { listOf, pageListOf } from '@/kit/reply'
import { same, type Code, type NodeId, type ProjectId, type TaskId, type WorkflowId } from '@/shared/codes'
import type { DictionaryItem } from '@/shared/fieldConf'
import { TASKS } from '@/shared/modules'
import { TASK_ROLE, type TaskNode } from '@/shared/nodes'
import type { ProjectMember } from '@/shared/people'
import { isLeaderType, taskRights, type TaskRights } from '@/shared/taskRights'
import { MASK } from '@/shared/masks'
import {
  dateFields,
  readTask,
  taskFieldConfs,
  taskFields,
  titleField,
  type Dictionaries,
  type TaskFieldConf,
} from './taskFields'

/** The parameters of the task detail. A shared link contains only the first two. */
export interface TaskParam {
  id: TaskId
  projectId: ProjectId
  newId?: NodeId
  workflowId?: WorkflowId
  /** The kind of page that opened it, if that page needs to know when it closes. */
  fromWin?: 'mytodo' | 'task_list' | 'report_dtls'
  ismytodo?: unknown
}

interface TaskParticipator {
  participator: Code
  participatorName?: string
  participatorPortrait?: string
  participatorRole?: Code
}

export interface TaskDetail {
  node: TaskNode
  rights: TaskRights
  members: ProjectMember[]
  participants: TaskParticipator[]
  /** The number of related records and projects. */
  relations: number
  subProjects: number
  /** The title, the dates and the details. */
  fields: Field[]
  title: Field
  dates: Field[]
  details: Field[]
  values: Values
}

/** Users outside the project may not read its members. */
const READABLE: Options = { mayBeRefused: true }

/** Loads the members of a project, as far as the user may read them. Returns `undefined` on failure. */
export const readableMembers = (page: Requester, projectId: ProjectId) => findMembers(page, projectId, READABLE)

/** Loads the participants of a task without its executor. Returns `undefined` on failure. */
export async function taskParticipants(page: Requester, projectId: ProjectId, taskId: TaskId, options?: Options) {
  const path = api`Api/projectTask/${projectId}/${taskId}/queryTaskParticipator`
  const all = await listOf(page.ajaxGet<TaskParticipator[]>(path, {}, options))
  return all?.filter(({ participatorRole }) => !same(participatorRole, TASK_ROLE.executor))
}

/** A task as a form. */
export function useTask(page: Page<TaskParam>) {
  const read = taskReader(page)
  /** The task as shown, if only its own values are loaded again. */
  let kept: TaskDetail | undefined
  const form = useForm(page, () => read(kept), `task ${page.pageParam.id}`)
  const { data, loading, load } = form.loaded

  /** Loads the values of the task again: a single request, because others wait behind it on a slow connection. */
  async function refresh() {
    // What is loading already includes all changes.
    if (loading.value) return
    kept = data.value
    const loaded = load()
    kept = undefined
    await loaded
  }
  return {
    ...form,
    refresh,
    /** Shows changes that the server has confirmed, and loads the task again. */
    update(changes: TaskChanges) {
      const { value: shown } = data
      if (shown) data.value = { ...shown, node: withChanges(shown.node, changes) }
      return load()
    },
  }
}

/**
 * Returns a function that loads the task on each call, but the data of its project only once. Its participants and the
 * number of its sub-projects are taken over from `kept`, if given.
 */
function taskReader(page: Page<TaskParam>) {
  const { id: taskId, projectId, newId: nodeId } = page.pageParam

  const dictionary = (fieldCode: string) =>
    listOf(
      page.ajaxGet<DictionaryItem[]>('Api/dictionary/queryDictionary', {
        id: projectId,
        businessCode: TASKS,
        fieldCode,
      }),
    )
  let known: { dictionaries: Dictionaries; confs: TaskFieldConf[] } | undefined
  async function readProject() {
    const [taskPriority, labelTag, confs] = known
      ? []
      : await Promise.all([dictionary('taskPriority'), dictionary('labelTag'), taskFieldConfs(page)])
    if (taskPriority && labelTag && confs) known = { dictionaries: { taskPriority, labelTag }, confs }
    return known
  }
  let allMembers: ProjectMember[] | undefined
  async function readMembers() {
    if (!allMembers?.length) allMembers = await readableMembers(page, projectId)
    return allMembers
  }

  const readNode = () =>
    nodeId
      ? page.find<TaskNode>('Api/workflow/link/node/get', (path) => http.form(path, { nodeId }))
      : page.find<TaskNode>('Api/workflow/link/node/getByBusinessId', (path) => http.form(path, { businessId: taskId }))

  /** Only their number is needed, so a failure is reported only by the list of relations. */
  const countSubProjects = async () => {
    const query = { rows: 1000, page: 1, taskId }
    const found = await pageListOf(page.ajaxPostJson<{ list?: unknown[] }>('Api/workflow/', query, { silent: true }))
    return found?.length
  }

  return async (kept?: TaskDetail): Promise<TaskDetail | undefined> => {
    const [project, node, participants, members, subProjects = 0] = await Promise.all([
      readProject(),
      readNode(),
      kept?.participants ?? taskParticipants(page, projectId, taskId, READABLE),
      readMembers(),
      kept?.subProjects ?? countSubProjects(),
    ])
    // The user's rights depend on all of them, and input without rights would be lost.
    if (!project || !node || !participants || !members) return
    const userId = getUserId()
    const isMe = (id?: Code) => same(id, userId)
    const rights = taskRights(
      {
        isLeader: isLeaderType(members.find(({ participator }) => isMe(participator))?.participatorType),
        isExecutor: isMe(executorOf(node)),
        isCreator: isMe(node.createUser),
        isParticipant: participants.some(({ participator }) => isMe(participator)),
      },
      { ...node, taskExecutor: executorOf(node) },
    )
    const related = Object.values(node.relativeData ?? {}).flatMap((records) => records ?? [])
    const title = titleField(rights)
    const dates = dateFields(rights)
    const details = node.labelColor === MASK ? [] : taskFields(node, project.confs, project.dictionaries, rights)
    return {
      node,
      rights,
      members,
      participants,
      fields: [title, ...dates, ...details],
      title,
      dates,
      details,
      relations: related.length + subProjects,
      subProjects,
      values: readTask(node, details),
    }
  }
}
