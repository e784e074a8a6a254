import { sendEvent as sendAny } from '@/host/openPages'
import type { ApprovalAction } from '@/shared/approvals'
import type { Code, NodeId, ProjectId, TaskId, WorkflowId } from '@/shared/codes'
import type { DateRange } from '@/shared/dates'
import type { FieldConf } from '@/shared/fieldConf'
import type { WIKI } from '@/shared/modules'
import type { TaskFieldAuthority } from '@/shared/nodes'
import type {
  AddrInfo,
  FilterChoices,
  FixedFilter,
  PickerRequest,
  LinkAtParam,
  SelectedBusiness,
  SelectedUsers,
  SharedRecord,
  VersionInfo,
} from './payloads'
import type { ProjectTemplate } from './projectTemplates'

/**
 * The events that pages send, and the functions they run in each other. A name that is missing here, or a payload of
 * another type, does not compile. One line per name, sorted alphabetically within each group. Names that are built at
 * run time are in brackets.
 */

/** Events and their payloads. */
export interface PageEvents {
  // the phone
  appintent: { appParam: LinkAtParam | SharedRecord }
  /** `isButton`: triggered by the back button in the window's header; `isEscape`: by a desktop's Escape key. */
  keyback: { isButton: boolean; isEscape?: boolean } | undefined
  /** To-dos or messages may have changed on the server. */
  newsarrived: undefined
  noticeclicked: { extra?: { extra?: unknown } }
  offline: undefined
  smartupdatefinish: undefined
  viewappear: undefined

  // the shell and the home tabs
  agreenPermission: undefined
  board_linkToProjectListPage: undefined
  changeHeaderImgUrl: { data: string }
  changeMsgTotalLen: { data: number | '' }
  changeTab: { data: number }
  homeboard_linkaprv: undefined
  localOpenPointDtlsCmpt: { data: { workflowId: WorkflowId; nodeId: NodeId; pointId: Code } }
  localOpenPointDtlsTask: { data: { nodeId: NodeId; pointId: Code } }
  LogOn: undefined
  loginSuccessEvent: undefined
  logOutEvent: { expired: boolean } | undefined
  otherPagesUpdateApprovalNum: undefined
  rootReload: undefined
  /** The kind of messages to show; empty for all. */
  switchMsgTypeBack: { msgActiveType: string }
  showAppUpdate: { data: VersionInfo }
  update_home_board_info: undefined
  /** The number of open to-dos. */
  updateTDRM: { tdlen: number }
  userInfoUpdateEvent: undefined

  // records
  /** `businessCode`: the module of the new record. */
  commonAddSuccessEvent: { businessCode: string } | undefined
  demandDeleteUpdateEvent: Changed
  demandFollowUpdateEvent: Changed & { isFollow?: Code }
  demandStateUpdateEvent: Changed & { demandState: Code; demandStateName: string }
  'demand-person-select-open': undefined
  recordAddEvent: undefined
  recordUpdateEvent: Changed & { values?: object }
  relateAddEvent: { param: object; info: { key: Code; value: string }[] }
  selectSignCustomer: { id: Code; name: string }
  /** The visit that a follow-up refers to. */
  sing_select_evt: { data: { id: Code } }
  voiceRecordEvent: { data: object }
  [tabShown: `projectGroup_${number}`]: undefined

  // work reports
  reportAddEvent: undefined
  reportMemberAddEvent: SelectedUsers
  /** The subject of a report: keeps the tabs of its picker in sync, and is sent to the form at the end. */
  reportRelateChangeEvent: { type: string; data: object[] }
  reportRelateUpdateEvent: { data: object[] }
  reportViewEvent: { id: Code }

  // projects
  /** The project whose to-dos its window shows. */
  mytodowhere: { data: WorkflowId }
  pjMsk_send_pjList: { data: ProjectTemplate }
  projectAddEvent: undefined
  /** Hands an approval point on to a colleague: `businessId` is the point's id. */
  projectForm_linkMember: { target: { workflowRelId: ProjectId; businessId: Code } }
  projectTaskFilterEvent: { filterData: Values }
  /** An approval point has a new approver. */
  transformmember: { pointId: Code } | undefined
  /** The project's name, as its form has loaded it. */
  updata_project_detail_info: { workflowName?: string }
  update_participator_list: undefined
  updateProjectGetData: undefined

  // tasks: pages that show a plan with this task reload it
  /** The to-do board that opened the task becomes visible again, in its previous mode. */
  fromtaskDetail: { ismytodoId?: WorkflowId; ismytodo: unknown }
  save_task_authorities: { data: TaskFieldAuthority[]; checkAll: { requiredCheckAll: boolean; hideFieldsAll: boolean } }
  taskAddEvent: undefined
  taskDelEvent: undefined
  taskMemberAddEvent: SelectedUsers
  taskMemberEditEvent: SelectedUsers & { taskId: TaskId }
  task_relation_list_frmtowin: { taskId: TaskId; len: number }
  taskStateUpdateEvent: { taskId: TaskId } | undefined
  taskUpdateEvent: { taskId: TaskId; key: string; value: unknown } | undefined

  // lists
  confirmSelect: { item: FieldConf; select: { key: unknown; value: unknown } }
  confirmSelectByAddress: PageEvents['confirmSelect']
  getExtraFilter: FixedFilter
  getFields: FieldConf[]
  /** The user has arranged the columns. */
  refreshFields: FieldConf[]
  refreshPage2: undefined
  restListFilterEvent: { resetFilter: boolean; resetSearch: boolean }
  setFilterChartDetailOptionEvent: PageEvents['setFilterOptionEvent']
  setFilterOptionEvent: { formData: Values; tableData?: Values; param?: object }
  setFilterOptionEventToWin: FilterChoices

  // files
  /** Deleted files disappear from the lists at once. */
  updateCurrentFileList: { deleted: Code } | undefined
  /** A folder was created: folder pickers reload their list. */
  updateCurrentFileListMove: undefined

  // pickers: see `answers.ts`
  addressSelectEvent: { param: PickerRequest; addrInfo: AddrInfo }
  approvalRelateSelectEvent: { selected: SelectedBusiness; data: object }
  aprv_addressSelectEvent: AddrInfo
  commonSelectBsnis: { selected: SelectedBusiness; businessCode?: Code }
  commonSelectCompany: { selected: string }
  editParticipatorType: { data: Record<string, object | undefined>; maps: Code[] }
  filterDateSelectEvent: { param: PickerRequest; info: DateRange }
  filterTimeSelectEvent: PageEvents['filterDateSelectEvent']
  selectAtUser: { selected: { id: number; nickname: string } }
  selectInput_change: { selected: Option; itemType: string | null; field_combination?: string }
  selectMultipleInput_change: { selected: Option[]; itemType: string | null }
  selectWikiAuthRoleEvent: { data: { businessCode: typeof WIKI; ifEnabled: number; roleId: Code; roleName: string }[] }

  // discussions
  chatSendSuccessEvent: undefined
  [written: `common_chat_frm_${Code}`]: { type: string; text?: string }

  // approvals
  approvalAddSuccessEvent: undefined
  /** The approval that the user has decided, if it is known. */
  approvalHandleEvent: { id: Code } | undefined
  /** Changed values of a record that is part of an approval's form. */
  approvalRelateEditEvent: { fieldId: Code; data: Record<string, unknown> }
  approval_discuss_sign: { src?: string }
  aprvTranMb_toMytodo: { data: Code }
  aprvDtlsSuccess: undefined
  updateAprvNum: undefined
  setAllReadEvent: undefined
  projectformSuccess: undefined
  updateMytodoForAprvadd: undefined
  [chosen: `approvalMemberSelectEvent${number}`]: { data?: FlowUser[] }
  [changed: `approvalMemberSelectEvent_${number}`]: { data: { userList?: FlowUser[] } }
}

/** Functions that pages run in each other, with their arguments. */
export interface PageFunctions {
  // the shell and the home tabs
  appintentBack: [link: LinkAtParam | null]
  changeCurrent: [index: number, count: number]
  msgShowFilter: []
  openHome: [index: number]
  showBar: [shown: boolean]
  showShare: [file: string, share: number]
  updateMsgNum: []
  uploadImg: [path: string]

  // windows and the frames in them
  openMenu: []
  closeTypeMask: []
  getData: []
  getStepData: []
  openCompile: []
  openShare: []
  save: []
  /** The record cannot be shown: it was deleted, or the user may not see it. */
  setRefusal: [text: string]
  setTitle: [title: string]
  /** The state of a visit, and its customer. */
  updateStatus: [status: number, customerName: string]

  // projects
  updateTask: []

  // lists
  changeType: [kind: Code]
  closeFilter: []
  closeFilterMask: []
  refreshPage: []
  refreshPage2: []
  searchFn: [text: string]

  // pickers
  closeSelectMask: []
  selectColor: [key: Code]
  singleSelectFn: [text: string, value: string, tag?: string]
  updateSelectVal: [formCode: string, key: Code, text?: string]
  [field: `${string}.setNewVal`]: [answer: SelectedBusiness | { param: PickerRequest; addrInfo: AddrInfo } | string]
  [field: `${string}.updateVal`]: [name: string]
  [field: `${string}.updateValSearch`]: [answer: Option | Option[]]

  // approvals
  getApprovalNum: []
  updateProjectFlowInfo: []
  sendOrdermanagementShowPrice: [id: string]
  handleFn: [action: ApprovalAction, given?: Code | { comment?: object; electronicSignatureUrl?: string }]

  // discussions
  closeReply: []
  leaveChatFooter: []
}

/** A record that was changed in another window, with its module. */
interface Changed {
  id: Code
  businessCode?: string
}
interface Option {
  dicKey: Code
  dicValue: string
}
type Values = Record<string, unknown>
interface FlowUser {
  id: Code
  nickname?: string
  portraitUrl?: string
}

export type EventName = keyof PageEvents
export type FunctionName = keyof PageFunctions
/** Events without a payload are sent by name alone. */
type Payload<E extends EventName> = undefined extends PageEvents[E]
  ? [payload?: PageEvents[E]]
  : [payload: PageEvents[E]]

/** The functions that a page offers to other pages. */
export type Answers = { [F in FunctionName]?: (...args: PageFunctions[F]) => unknown }

/** Typed events and calls between pages. */
export interface Messaging {
  listen<E extends EventName>(event: E, fn: (payload: PageEvents[E]) => unknown): () => void
  sendEvent<E extends EventName>(event: E, ...payload: Payload<E>): void
  sendToWindow<E extends EventName>(event: E, ...payload: Payload<E>): void
  answers(functions: Answers): void
  /** Returns a promise of the function's result. */
  execScript<F extends FunctionName>(winName: string, frameName: string, name: F, ...args: PageFunctions[F]): unknown
}

/** For events that no page sends. */
export const sendEvent: Messaging['sendEvent'] = sendAny
