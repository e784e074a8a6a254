import { listOf } from '@/kit/reply'
import type { Requester } from '@/kit/page'
import type { Opener } from '@/kit/payloads'
import type { Options } from '@/kit/requests'
import { same, type Code, type ProjectId } from '@/shared/codes'
import { MEMBER_TYPE } from '@/shared/nodes'
import type { ProjectMember, UserInfo } from '@/shared/people'
import { personChoice, type Choice } from './choices'

/** Loads the members of a project. Returns `undefined` on failure. */
export const findMembers = (page: Pick<Requester, 'ajaxGet'>, id: ProjectId, options?: Options) =>
  listOf(page.ajaxGet<ProjectMember[]>('Api/project/queryParticipator', { id }, options))

/** A current member of a project. */
interface Participant {
  participator?: Code
  participatorName?: string
  authUserList?: { portraitUrl?: string }[]
}

export interface ParticipantParam extends Opener {
  /** The role in the project: 9 owner, 5 sub-owner. */
  power?: Code
  li_participatorType_9?: Participant
  ul_participatorType_5?: Participant[]
  ul_participatorType_1?: Participant[]
  /** Members who have tasks or approvals in the project. */
  dontRemoveUserMaps?: Code[]
  /** Members required by the project's template. */
  fromConfig_1_Maps?: (Code | undefined)[]
}

export type User = Pick<UserInfo, 'id' | 'nickname' | 'portraitUrl'> & { taskCount?: number }

/** The initial members, in the order in which the answer lists them. */
export const participants = ({
  li_participatorType_9: owner,
  ul_participatorType_5 = [],
  ul_participatorType_1 = [],
}: ParticipantParam) => [...ul_participatorType_1, ...(owner ? [owner] : []), ...ul_participatorType_5]

/** The members that cannot be removed. A sub-owner cannot remove other sub-owners. */
export const lockedIds = ({
  power,
  li_participatorType_9: owner,
  ul_participatorType_5 = [],
  dontRemoveUserMaps = [],
  fromConfig_1_Maps = [],
}: ParticipantParam) =>
  [
    ...dontRemoveUserMaps,
    ...fromConfig_1_Maps,
    owner?.participator,
    ...(same(power, MEMBER_TYPE.subOwner) ? ul_participatorType_5.map(({ participator }) => participator) : []),
  ].filter((id) => id != null)

export const participantChoice = ({ participator, participatorName, authUserList }: Participant): Choice =>
  personChoice({ id: Number(participator), nickname: participatorName, portraitUrl: authUserList?.[0]?.portraitUrl })

export function userChoice(user: User): Choice {
  const { note, ...choice } = personChoice(user)
  return {
    ...choice,
    note: [note, user.taskCount !== undefined && `任务 ${user.taskCount}`].filter(Boolean).join(' · '),
  }
}
