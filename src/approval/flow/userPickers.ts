import { personChoice, type Choice, type ListPicker } from '@/business/pickers/choices'
import { answerEvent, answerPage } from '@/kit/answers'
import { pageListOf } from '@/kit/reply'
import type { Page } from '@/kit/page'
import type { Opener } from '@/kit/payloads'
import { getUserId } from '@/kit/prefs'
import { APPROVAL_ACTION } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'
import type { FlowNode, NodeUser } from '../approval'

const usersBy = async (page: Pick<Page, 'ajaxGet'>, query: object = { rows: 10000 }) =>
  (
    await pageListOf(
      page.ajaxGet<{ list?: UserInfo[] }>('Api/user/queryPage', { page: 1, ...query }, { unnamed: true }),
    )
  )?.map(personChoice)

const toChoice = ({ id, nickname, portraitUrl }: NodeUser) => personChoice({ id: Number(id), nickname, portraitUrl })
const toUser = ({ key: id, text: nickname, portrait: portraitUrl }: Choice): NodeUser => ({ id, nickname, portraitUrl })

export interface NodeParam extends Opener, Pick<FlowNode, 'choseRange' | 'choseType' | 'userAuthorityList'> {
  /** The node's id. */
  id: number
  /** The node's own candidates, or the users to display. */
  listData?: NodeUser[]
  roleId?: Code | Code[]
  /** The node's users and whether each was chosen. None before the first choice. */
  selectedUsers?: NodeUser[]
  selectedUserIds?: Code[]
  isFrist?: boolean
  viewMode?: boolean
}

/** The picker for a node's users: from its own candidates, from users with its roles, or from all colleagues. */
export function nodeUsers(param: NodeParam): ListPicker<NodeParam> {
  const {
    id,
    listData = [],
    choseRange,
    choseType,
    roleId = [],
    selectedUsers = [],
    selectedUserIds = [],
    isFrist,
    userAuthorityList,
    viewMode,
  } = param
  const roles = [roleId].flat().join()
  const isSingle = choseType === 'SINGLE'
  const locked = (userAuthorityList ?? []).map(({ userId: id, ...user }) => toChoice({ id, ...user }))
  function before() {
    if (viewMode) return listData.map(toChoice)
    const chosen = isFrist
      ? []
      : selectedUsers.filter((user) => selectedUserIds.some((id) => same(id, user.id))).map(toChoice)
    return isSingle && chosen.length ? chosen : [...chosen, ...locked]
  }
  return {
    rows(page) {
      if (choseRange === 'ROLE' && roles) return usersBy(page, { rows: 1000, roleId: roles })
      return choseRange === 'ROLE' || choseRange === 'ALL' ? usersBy(page) : listData.map(toChoice)
    },
    chosen: before,
    many: !isSingle,
    locked: (viewMode ? before() : locked).map(({ key }) => key),
    needsChoice: '请选择对应用户',
    // Locked users always belong to the node, so they are returned only if they were chosen, too.
    answer: (_, chosen) =>
      answerEvent(param, `approvalMemberSelectEvent${id}`, {
        data: chosen.filter((choice) => !locked.includes(choice)).map(toUser),
      }),
  }
}

/** The same among the users with a role. Without a role there are none. */
export const usersWithRole = (param: NodeParam) =>
  nodeUsers({ ...param, choseRange: [param.roleId ?? []].flat().length ? 'ROLE' : undefined })

export interface CopyParam extends Opener {
  id: number
  nodeIndex: number
  data: FlowNode
  selectedUsers: NodeUser[]
  /** The users who are always informed. */
  originSelectedUsers: NodeUser[]
}

/** Users to inform of an approval, in addition to those of its template. */
export const usersToNotify = (param: CopyParam): ListPicker<CopyParam> => ({
  rows: (page) => usersBy(page),
  chosen: () => param.selectedUsers.map(toChoice),
  many: true,
  locked: param.originSelectedUsers.map(({ id }) => id),
  answer: (_, chosen) =>
    answerEvent(param, `approvalMemberSelectEvent_${param.id}`, {
      data: { ...param.data, userList: chosen.map(toUser) },
    }),
})

export interface HandParam extends Opener {
  /** The current approvers. */
  sprArr?: Code[]
  /** "mytodoTurn": the to-do list hands the approval on by itself. */
  type?: string
}

/** The colleague who will decide instead of the current user. */
export const newApprover = (param: HandParam): ListPicker<HandParam> => ({
  async rows(page) {
    const hidden = [getUserId(), ...(param.sprArr ?? [])]
    return (await usersBy(page))?.filter(({ key }) => !hidden.some((id) => same(id, key)))
  },
  needsChoice: '未勾选对应用户',
  answer(_, [{ key }]) {
    if (param.type === 'mytodoTurn') answerEvent(param, 'aprvTranMb_toMytodo', { data: key })
    else answerPage(param, 'handleFn', APPROVAL_ACTION.handOn, key)
  },
})
