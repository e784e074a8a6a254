import { personChoice, type Choice, type ListPicker } from '@/business/pickers/choices'
import { answerEvent, answerPage } from '@/kit/answers'
import type { Page } from '@/kit/page'
import type { Opener } from '@/kit/payloads'
import { getUserId } from '@/kit/prefs'
import { dataOf } from '@/kit/requests'
import { same, type Code } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'
import type { FlowNode, FlowUser } from './userList'

const usersBy = async (page: Pick<Page, 'ajaxGet'>, query: object = { rows: 10000 }) =>
  (
    await dataOf(page.ajaxGet<{ list?: UserInfo[] }>('Api/user/queryPage', { page: 1, ...query }, { unnamed: true }))
  )?.list?.map(personChoice)

const toChoice = ({ id, nickname, portraitUrl }: FlowUser) => personChoice({ id: Number(id), nickname, portraitUrl })
const toUser = ({ key: id, text: nickname, portrait: portraitUrl }: Choice): FlowUser => ({ id, nickname, portraitUrl })

export interface NodeParam extends Opener, Pick<FlowNode, 'choseRange' | 'choseType' | 'userAuthorityList'> {
  /** The node's. */
  id: number
  /** Its own candidates, or those to be looked at. */
  listData?: FlowUser[]
  roleId?: Code | Code[]
  /** The node's people as they are shown, and which of them have been chosen. Nobody has before the first time. */
  selectedUsers?: FlowUser[]
  selectedUserIds?: Code[]
  isFrist?: boolean
  viewMode?: boolean
}

/** The people of a node: among its own candidates, among those who hold its roles, or among everybody. */
export function nodeUsers(param: NodeParam): ListPicker<NodeParam> {
  const {
    id,
    listData = [],
    choseRange = 'ROLE',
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
      if (viewMode || choseRange === 'APPOINT') return listData.map(toChoice)
      return usersBy(page, choseRange === 'ROLE' && roles ? { rows: 1000, roleId: roles } : undefined)
    },
    chosen: before,
    many: !isSingle,
    locked: (viewMode ? before() : locked).map(({ key }) => key),
    needsChoice: '请选择对应用户',
    // Locked users belong to the node anyway, unless they were chosen themselves.
    answer: (_, chosen) =>
      answerEvent(param, `approvalMemberSelectEvent${id}`, {
        data: chosen.filter((choice) => !locked.includes(choice)).map(toUser),
      }),
  }
}

export interface CopyParam extends Opener {
  id: number
  nodeIndex: number
  data: FlowNode
  selectedUsers: FlowUser[]
  /** They are always told. */
  originSelectedUsers: FlowUser[]
}

/** Whom to tell of an approval besides those whom its template names. */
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
  /** Who decides already. */
  sprArr?: Code[]
  /** "mytodoTurn": the list of what there is to do hands the approval on by itself. */
  type?: string
}

/** Who is to decide in one's place. */
export const newApprover = (param: HandParam): ListPicker<HandParam> => ({
  async rows(page) {
    const hidden = [getUserId(), ...(param.sprArr ?? [])]
    return (await usersBy(page))?.filter(({ key }) => !hidden.some((id) => same(id, key)))
  },
  needsChoice: '未勾选对应用户',
  answer(_, [{ key }]) {
    if (param.type === 'mytodoTurn') answerEvent(param, 'aprvTranMb_toMytodo', { data: key })
    else answerPage(param, 'handleFn', '0', key)
  },
})
