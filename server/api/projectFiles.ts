/** The files of projects, which belong to their forms, tasks and approvals. */
import { splitNameAndSize } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { PROJECTS } from '@/shared/modules'
import { PROJECT_STATE } from '@/shared/nodes'
import { AUTHORITY, FILE_AREA, FILE_TYPE } from '@/shared/resources'
import { RIGHT } from '@/shared/rights'
import { approvals, type Approval } from '../data/approval'
import { launches } from '../data/plan'
import { projects, type Project } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import { tasks, type Task } from '../data/task'
import type { WorkflowField } from '../data/templateParts'
import type { Context } from '../store/area'
import { refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { hasRight } from '../store/rights'
import { approvalReply } from './approvalDetails'
import { leads } from './projectForms'
import { changeProject } from './projectSaving'
import { taskRightsOf } from './taskRights'
import type { StoredFile } from '../store/table'

/**
 * Gathers the files kept in form answers, tasks and approvals into one flat list of entries, then
 * cuts that list into what a file browser shows. Each entry carries its project, the stage it sits
 * in if there is one, and a function that deletes it where the user may do so. `projectFiles`
 * builds the list from a map of open projects, and tasks or approvals outside that map are
 * skipped. `filesOfProject` and `filesOfFolder` then select by `linkId`, with stages acting as
 * folders, and `projectFileReply` turns an entry into its reply.
 */
type SavedFile = StoredFile & { id: number; createUser: number; createTime: string; updateTime: string }

/** Where in a project a file belongs, and how to delete it there, if the user may. */
interface Place {
  project: Project
  /**
   * The stage whose folder shows the file. Files of the form have none and so appear at the top
   * level of the project.
   */
  linkId?: number
  taskId?: number
  /**
   * Its presence is also the permission: `projectFileReply` sends the edit authority exactly when
   * this is set, so leave it out rather than set a function that refuses.
   */
  remove?: () => void
}

/**
 * Folders use this shape too. Their `id` is then that of a stage, not of a file, and their
 * `dicKey` is empty.
 */
interface ProjectFile extends Place, Pick<SavedFile, 'id' | 'createUser' | 'createTime' | 'updateTime' | 'dicKey'> {
  showName: string
  fileType: number
  fileSize: number
}

const fileAt = (place: Place, file: StoredFile): ProjectFile => {
  const {
    id,
    createUser,
    createTime,
    updateTime,
    dicKey,
    dicValue,
    showName,
    fileType,
    fileSize = 0,
  } = file as SavedFile
  // The size goes through `Number` because it may not be stored as one, and a missing size counts
  // as 0. A file without a `showName` takes the name part of `dicValue`. A type other than picture
  // becomes the plain file type, so a stored file cannot pass for a folder.
  return {
    ...place,
    id,
    createUser,
    createTime,
    updateTime,
    dicKey,
    fileSize: Number(fileSize),
    showName: showName || splitNameAndSize(dicValue).name,
    fileType: same(fileType, FILE_TYPE.picture) ? FILE_TYPE.picture : FILE_TYPE.file,
  }
}

/**
 * Gives an empty list for text answers and for fields without an answer, so callers can go through
 * any field without checking its type.
 */
const listOf = <T>(value: unknown) => (Array.isArray(value) ? value : []) as T[]
/**
 * Files and the rows of a repeated group both lie in arrays as objects. Rows are keyed by field
 * ids, so the `dicKey` property tells the two apart.
 */
const isFile = (value: object): value is SavedFile => 'dicKey' in value

/** Returns an answer without one of its files, which may be in a row. */
const without = (answer: unknown, id: number): unknown =>
  Array.isArray(answer)
    ? answer
        .filter((item) => item.id !== id)
        .map((item) =>
          typeof item !== 'object' || isFile(item)
            ? item
            : Object.fromEntries(Object.entries(item).map(([key, value]) => [key, without(value, id)])),
        )
    : answer

/** Returns the files of a project's form. Private fields are left out for users who do not lead the project. */
function formFiles(ctx: Context, project: Project) {
  const isLeader = leads(project, ctx)
  const isOpen = ({ isPrivate }: WorkflowField) => !isPrivate || isLeader
  // Decided once for the whole form: an archived project keeps its files even for users with the
  // right to edit.
  const mayChange = hasRight(ctx, PROJECTS + RIGHT.edit) && project.workflowState !== PROJECT_STATE.archived
  return templateOf(project)
    .fields.filter(isOpen)
    .flatMap(({ id, detailFields = [] }) => {
      // For a file field this is the list of files; for repeated rows it is the list of rows.
      const answer = listOf<object>(project.data[id])
      // Looks into each row for files, again without the private fields that the user may not see.
      // Without this second filter, a private field inside a visible group would show its files.
      const inRows = detailFields
        .filter(isOpen)
        .flatMap((below) => answer.flatMap((row) => listOf<object>((row as Project['data'])[below.id])))
      // Rows are dropped here because they have no `dicKey`; their files have already been
      // collected in `inRows`.
      return [...answer, ...inRows].filter(isFile).map((file) =>
        fileAt(
          {
            project,
            ...(mayChange && {
              // Saves the whole answer of the top-level field, even if the file is in a row,
              // because `changeProject` replaces answers by field. If a field has one row with
              // files 5 and 6, deleting 5 stores the same row with only 6. The deletion is logged
              // like any other change of the form.
              remove: () => changeProject(ctx, project, { [id]: without(project.data[id], file.id) }),
            }),
          },
          file,
        ),
      )
    })
}

function taskFiles(ctx: Context, projectOf: (id: unknown) => Project | undefined) {
  const { all, files, change } = recordsOf<Task>(ctx, tasks.code)
  return all().flatMap((task) => {
    // The project is looked up only for tasks that have attachments. Tasks of projects that are
    // not open are left out.
    const project = task.bizAttachmentList.length ? projectOf(task.workflowId) : undefined
    if (!project) return []
    // Depends on each task, unlike the form, where one decision covers all files.
    const mayChange = taskRightsOf(ctx, task, project).fields
    return files(task).map((file) =>
      fileAt(
        {
          project,
          linkId: task.workflowLinkId,
          taskId: task.id,
          ...(mayChange && { remove: () => change(task, { bizAttachmentVoList: [file] }) }),
        },
        file,
      ),
    )
  })
}

/** Returns the files of approvals. They cannot be deleted, since users have based decisions on them. */
const approvalFiles = (ctx: Context, projectOf: (id: unknown) => Project | undefined) =>
  recordsOf<Approval>(ctx, approvals.code)
    .all()
    .flatMap((approval) => {
      const project = approval.bizAttachmentList.length ? projectOf(approval.workflowId) : undefined
      if (!project) return []
      // The stage is found through the launch that refers to this approval. If there is no such
      // launch, `linkId` stays undefined and the files appear at the top level.
      const node = ctx.world
        .table(launches)
        .where('workflowId', project.id)
        .find(({ approvalId }) => approvalId === approval.id)
      return approvalReply(ctx, approval).bizAttachmentList.map((file) =>
        fileAt({ project, linkId: node?.workflowLinkId }, file),
      )
    })

/** Returns the files of one project, or of all projects that the user can see. */
export function projectFiles(ctx: Context, only?: Project): ProjectFile[] {
  // With `only`, the map has a single entry, which also limits the files of tasks and approvals to
  // that project.
  const open = new Map(
    (only ? [only] : recordsOf<Project>(ctx, projects.code).all()).map((project) => [project.id, project]),
  )
  // A map does not match the text "7" with the number 7, so the id is converted first.
  const projectOf = (id: unknown) => open.get(Number(id))
  return [
    ...[...open.values()].flatMap((project) => formFiles(ctx, project)),
    ...taskFiles(ctx, projectOf),
    ...approvalFiles(ctx, projectOf),
  ]
}

/** Returns a stage of a project's plan as a folder with its files. */
const folderOf = (project: Project, { id, linkName }: Project['links'][number], files: ProjectFile[]): ProjectFile => ({
  project,
  id,
  showName: linkName,
  fileType: FILE_TYPE.folder,
  fileSize: 0,
  dicKey: '',
  createUser: project.chargeUser,
  createTime: project.createTime,
  updateTime: files
    .map(({ updateTime }) => updateTime)
    .sort()
    .at(-1)!,
})

/**
 * Returns the top level of a project: the files of its form, and its stages as folders. With `deep`, returns all files
 * instead.
 */
export function filesOfProject(ctx: Context, workflowId: unknown, deep: boolean) {
  const project = recordsOf<Project>(ctx, projects.code).one(workflowId)
  const files = projectFiles(ctx, project)
  if (deep) return files
  const folders = project.links.flatMap((link) => {
    const within = files.filter(({ linkId }) => linkId === link.id)
    // Stages without files get no folder. `folderOf` relies on this, since it takes the latest
    // `updateTime` of the files and would find none in an empty list.
    return within.length ? [folderOf(project, link, within)] : []
  })
  // What belongs to no stage: the files of the form, and those of approvals without a launch.
  return [...folders, ...files.filter(({ linkId }) => !linkId)]
}

/**
 * The request names only the stage, so its project is found by searching the stages of the
 * projects that `all` returns.
 */
export function filesOfFolder(ctx: Context, folderId: unknown) {
  const project =
    recordsOf<Project>(ctx, projects.code)
      .all()
      .find(({ links }) => links.some(({ id }) => same(id, folderId))) ?? refuse('文件夹不存在或已被删除')
  return {
    name: project.links.find(({ id }) => same(id, folderId))!.linkName,
    files: projectFiles(ctx, project).filter(({ linkId }) => same(linkId, folderId)),
  }
}

/** The path of all files in projects, which are in no public folder. */
export const PROJECT_PATH = 'project'

/**
 * Takes the context first, so that the result can be passed to `map`. A file in stage 12 of
 * project 7 gets the parent "12" and the area of project folders; a file of the form gets the
 * parent "7" and the area of projects.
 */
export const projectFileReply =
  ({ world, fileUrl }: Context) =>
  (file: ProjectFile) => ({
    id: String(file.id),
    showName: file.showName,
    fileType: file.fileType,
    physicalPath: fileUrl(file.dicKey),
    fileSize: file.fileSize,
    parentId: String(file.linkId ?? file.project.id),
    parentAbsPath: PROJECT_PATH,
    resourceAreaId: file.linkId ? FILE_AREA.projectFolder : FILE_AREA.project,
    createUser: file.createUser,
    name: world.nameOf(file.createUser),
    portraitUrl: fileUrl(world.user(file.createUser)?.portraitUrl ?? ''),
    createTime: file.createTime,
    updateTime: file.updateTime,
    allcan: '0',
    authority: file.remove ? AUTHORITY.edit : AUTHORITY.view,
    data3: String(file.project.id),
    data4: file.project.workflowName,
  })
