/** Payloads of events and functions that are used outside `names.ts`, too. */
import type { Code, NodeId, ProjectId, WorkflowId } from '@/shared/codes'
import type { FieldConf } from '@/shared/fieldConf'
import type { BusinessCode, ShareType } from '@/shared/modules'

/** A record as pickers return it. */
export interface SelectedBusiness {
  id: Code
  name: string
}

/** Several chosen users: their ids, and their names in the same order. */
export interface SelectedUsers {
  selectIds: Code[]
  selectNames: string[]
}

/** The window and frame that opened a picker and receive its answer. Either pair of names is used. */
export interface Opener {
  winName?: string
  frameName?: string
  wname?: string
  fname?: string
}

/** The opener of a picker, and the field to fill in. */
export interface PickerRequest extends Opener {
  formCode?: string
  tableCode?: string
}

/** The chosen values of a filter by `formCode`, as sent to the server, and their display names. */
export interface FilterChoices {
  queryKeys: Record<string, unknown>
  queryNames: Record<string, unknown>
}

/** Filter values that always apply, and the ones that a reset restores. */
export interface FixedFilter extends FilterChoices {
  fields: FieldConf[]
  resetQueryKeys: FilterChoices['queryKeys']
  resetQueryNames: FilterChoices['queryNames']
  /** The project template whose projects are listed. */
  templateId?: Code
}

/** A link to a record. In links from notices and other apps, every value is text. */
export interface LinkAtParam {
  /** The user that the link is meant for. Other users cannot follow it. */
  userId: Code
  /** One of `LINK_TYPE`. */
  type: Code
  /** The id of the task's node, or of the approval. */
  id?: Code
  /** The template of an approval that has not been launched yet. */
  approvalConfigId?: Code
  /** The module of any other record; `id` is the record's. */
  businessCode?: BusinessCode
  businessIdStr?: Code
  orderNumber?: string
  /** The creator of an approval from another firm. */
  userName?: string
  /** For links into a project. */
  taskId?: NodeId
  componentId?: NodeId
  pointId?: Code
  workflowId?: WorkflowId
  relId?: ProjectId
}

/** A shared record: the query of a shared link. */
export interface SharedRecord {
  type: ShareType
  id?: Code
}

/** A published version for one platform. */
export interface VersionInfo {
  appType?: string
  versionNum?: string
  /** In MB. */
  size?: string
  /** The release notes, as markup. */
  content?: string
}

/** The result of the region picker. */
export interface AddrInfo {
  prov: string
  /** The name after a blank, or empty if none was chosen. The same applies to `town`. */
  city: string
  town: string
  /** The code of the lowest chosen level. */
  addrCode: string
  /** The names, separated by blanks. */
  addr: string
}
