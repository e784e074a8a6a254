/** What events and functions carry from page to page, as far as code besides `names.ts` works with it. */
import type { Code, NodeId, ProjectId, WorkflowId } from '@/shared/codes'
import type { BusinessCode, ShareType } from '@/shared/modules'

/** A record as pickers answer it. */
export interface SelectedBusiness {
  id: Code
  name: string
}

/** Who opened a picker, and gets its answer: a window and the frame in it, by either pair of names. */
export interface Opener {
  winName?: string
  frameName?: string
  wname?: string
  fname?: string
}

/** What a picker was opened with: who asks, and for which field. */
export interface PickerRequest extends Opener {
  formCode?: string
  tableCode?: string
}

/** A link to a record. From a notice or another app every value is a text. */
export interface LinkAtParam {
  /** Whom the link is meant for: nobody else can follow it. */
  userId: Code
  /** One of `LINK_TYPE`. */
  type: Code
  /** The task's node, or the approval. */
  id?: Code
  /** The template of an approval that is still to be launched. */
  approvalConfigId?: Code
  /** The module of any other record; its id stands beside it. */
  businessCode?: BusinessCode
  businessIdStr?: Code
  orderNumber?: string
  /** Who launched an approval of another firm. */
  userName?: string
  /** What leads into a project. */
  taskId?: NodeId
  componentId?: NodeId
  pointId?: Code
  workflowId?: WorkflowId
  relId?: ProjectId
}

/** A record as the public page for shared records knows it: the query of the link that was shared. */
export interface SharedRecord {
  type: ShareType
  id?: Code
}

/** A published version for one kind of phone. */
export interface VersionInfo {
  appType?: string
  versionNum?: string
  /** In MB. */
  size?: string
  /** The release notes, as markup. */
  content?: string
}
