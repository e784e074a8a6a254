/** The files of projects: those of their forms, their tasks and their approvals, as they hang there. */
import type { BizAttachment } from '@/shared/attachments'
import { splitNameAndSize } from '@/shared/attachments'
import { AUTHORITY, FILE_AREA, FILE_TYPE } from '@/shared/resources'
import { same } from '@/shared/codes'
import { approvals, type Approval } from '../data/approval'
import { launches } from '../data/plan'
import { projects, type Project } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import { tasks, type Task } from '../data/task'
import type { Ask } from '../store/area'
import { refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { approvalAsTold } from './approvalDetails'
import { leads } from './projectForms'

type Kept = BizAttachment & { id: number; createUser: number; createTime: string; updateTime: string }

/** Where in its project a file hangs. */
interface Place { project: Project; linkId?: number; taskId?: number }

export interface ProjectFile extends Place, Pick<Kept, 'id' | 'createUser' | 'createTime' | 'updateTime' | 'dicKey'> {
  showName: string
  fileType: number
  fileSize: number
}

const fileIn = (file: BizAttachment, place: Place): ProjectFile => {
  const { id, createUser, createTime, updateTime, dicKey, dicValue, showName, fileType, fileSize = 0 } = file as Kept
  return {
    ...place, id, createUser, createTime, updateTime, dicKey, fileSize, showName: showName || splitNameAndSize(dicValue).name,
    fileType: same(fileType, FILE_TYPE.picture) ? FILE_TYPE.picture : FILE_TYPE.file,
  }
}

/** The files of a project's form; what is private is for those who lead it. */
function formFiles(ask: Ask, project: Project) {
  const isOpen = ({ isPrivate }: { isPrivate?: string }) => !isPrivate || leads(project, ask)
  const filesIn = (value: unknown) => (Array.isArray(value) ? value.filter(({ dicKey }) => dicKey) : []) as BizAttachment[]
  return templateOf(project).fields.filter(isOpen).flatMap(({ id, detailFields = [] }) => {
    const value = project.data[id]
    const rows = Array.isArray(value) ? value as Project['data'][] : []
    return [...filesIn(value), ...detailFields.filter(isOpen).flatMap((below) => rows.flatMap((row) => filesIn(row[below.id])))]
  })
}

/** Every file of the projects that the person may see, or of one of them. */
export function projectFiles(ask: Ask, only?: Project): ProjectFile[] {
  const { world } = ask
  const open = new Map((only ? [only] : recordsOf<Project>(ask, projects.code).all()).map((project) => [project.id, project]))
  const { all: allTasks, stored } = recordsOf<Task>(ask, tasks.code)
  return [
    ...[...open.values()].flatMap((project) => formFiles(ask, project).map((file) => fileIn(file, { project }))),
    ...allTasks().filter(({ workflowId, bizAttachmentList }) => bizAttachmentList.length && open.has(workflowId)).flatMap((task) =>
      (stored(task).bizAttachmentList as BizAttachment[]).map((file) => fileIn(file, { project: open.get(task.workflowId)!, linkId: task.workflowLinkId, taskId: task.id }))),
    ...recordsOf<Approval>(ask, approvals.code).all().filter(({ workflowId, bizAttachmentList }) => bizAttachmentList.length && open.has(Number(workflowId))).flatMap((approval) => {
      const project = open.get(Number(approval.workflowId))!
      const node = world.table(launches).below('workflowId', project.id).find(({ approvalInfo }) => approvalInfo?.id === approval.id)
      return approvalAsTold(ask, approval).bizAttachmentList.map((file) => fileIn(file, { project, linkId: node?.workflowLinkId }))
    }),
  ]
}

/** A stage of a project's plan, as the folder of what hangs in it. */
const folderOf = (project: Project, { id, linkName }: Project['links'][number], files: ProjectFile[]): ProjectFile => ({
  project, id, showName: linkName, fileType: FILE_TYPE.folder, fileSize: 0, dicKey: '', createUser: project.chargeUser, createTime: project.createTime,
  updateTime: files.map(({ updateTime }) => updateTime).sort().at(-1)!,
})

/** What a project shows first: the files of its form, and its stages as folders. `deep` gives all files instead. */
export function filesOfProject(ask: Ask, workflowId: unknown, deep: boolean) {
  const project = recordsOf<Project>(ask, projects.code).one(workflowId)
  const files = projectFiles(ask, project)
  if (deep) return files
  const folders = project.links.flatMap((link) => {
    const within = files.filter(({ linkId }) => linkId === link.id)
    return within.length ? [folderOf(project, link, within)] : []
  })
  return [...folders, ...files.filter(({ linkId }) => !linkId)]
}

export function filesOfFolder(ask: Ask, linkId: unknown) {
  const project = recordsOf<Project>(ask, projects.code).all().find(({ links }) => links.some(({ id }) => same(id, linkId)))
    ?? refuse('文件夹不存在或已被删除')
  return projectFiles(ask, project).filter((file) => same(file.linkId, linkId))
}

export const projectFileAsTold = ({ world, address }: Ask) => (file: ProjectFile) => ({
  id: String(file.id),
  showName: file.showName,
  fileType: file.fileType,
  physicalPath: address(file.dicKey),
  fileSize: file.fileSize,
  parentId: String(file.linkId ?? file.project.id),
  parentAbsPath: '',
  resourceAreaId: file.linkId ? FILE_AREA.projectFolder : FILE_AREA.project,
  createUser: file.createUser,
  name: world.nameOf(file.createUser),
  portraitUrl: address(world.person(file.createUser)?.portraitUrl ?? ''),
  createTime: file.createTime,
  updateTime: file.updateTime,
  allcan: '0',
  authority: AUTHORITY.view,
  data3: String(file.project.id),
  data4: file.project.workflowName,
})
