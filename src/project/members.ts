import type { User } from '@/business/pickers/participants'
import { same, type Code } from '@/shared/codes'
import { MEMBER_TYPE, type WorkflowNode } from '@/shared/nodes'
import type { ProjectMember } from '@/shared/people'

export interface Members {
  owner?: ProjectMember
  leaders: ProjectMember[]
  others: ProjectMember[]
}

const isOf =
  (type: Code) =>
  ({ participatorType }: ProjectMember) =>
    same(participatorType, type)

export const groupMembers = (all: ProjectMember[]): Members => ({
  owner: all.find(isOf(MEMBER_TYPE.owner)),
  leaders: all.filter(isOf(MEMBER_TYPE.subOwner)),
  others: all.filter((member) => !isOf(MEMBER_TYPE.owner)(member) && !isOf(MEMBER_TYPE.subOwner)(member)),
})
export const everybody = ({ owner, leaders, others }: Members) => [...(owner ? [owner] : []), ...leaders, ...others]

/** The users with tasks or approvals in the plan, who cannot leave the project. */
export const assignedUsers = (nodes: WorkflowNode[]): Code[] =>
  nodes
    .flatMap((node) => [
      ...(node.nodeType === 'TASK'
        ? ((node.task?.projectTaskParticipators as { participator: Code }[] | undefined) ?? []).map(
            ({ participator }) => participator,
          )
        : [node.starterId ?? '']),
      ...(node.points ?? []).flatMap(({ pointUsers }) => (pointUsers ?? []).map(({ userId }) => userId)),
    ])
    .filter(Boolean)

/** The answer of the participant picker: all selected users by id, and the ids in order. */
interface Ticked {
  data: Record<string, object | undefined>
  maps: Code[]
}

/** Returns the members after a choice among all colleagues. Only the owner can remove sub-owners. */
export function withTicked({ owner, leaders, others }: Members, { data, maps }: Ticked, power?: Code): Members {
  const isTicked = ({ participator }: ProjectMember) => maps.some((id) => same(id, participator))
  const kept = same(power, MEMBER_TYPE.owner) ? leaders.filter(isTicked) : leaders
  const isKnown = (id: Code) => [...(owner ? [owner] : []), ...kept].some(({ participator }) => same(participator, id))
  const below = maps
    .filter((id) => !isKnown(id))
    .map((id) => others.find(({ participator }) => same(participator, id)) ?? joining(data[id] as User))
  return {
    owner,
    leaders: kept,
    others: [
      ...below.filter((member) => others.includes(member)),
      ...below.filter((member) => !others.includes(member)),
    ],
  }
}

const joining = ({ id, nickname, portraitUrl }: User): ProjectMember => ({
  participator: id,
  participatorName: nickname,
  authUserList: [{ portraitUrl }],
  participatorType: MEMBER_TYPE.member,
})

const idOf = ({ participator }: ProjectMember) => String(participator)
const idsOf = (members: Members) => new Map(everybody(members).map((member) => [idOf(member), member]))

/**
 * Applies this user's changes, which are the differences between `before` and `mine`, to the members in `now`, which
 * others may have changed.
 */
export function mergeMembers(before: Members, mine: Members, now: Members): Members {
  const [old, edited, current] = [before, mine, now].map(idsOf)
  const merged = (members: ProjectMember[]) =>
    members
      .filter((member) => edited.has(idOf(member)) || !old.has(idOf(member)))
      .map((member) => {
        const role = edited.get(idOf(member))?.participatorType
        const isChanged = edited.has(idOf(member)) && !same(role, old.get(idOf(member))?.participatorType)
        return isChanged ? { ...member, participatorType: role } : member
      })
  const joining = mine.others.filter((member) => !old.has(idOf(member)) && !current.has(idOf(member)))
  return { owner: now.owner, leaders: merged(now.leaders), others: [...merged(now.others), ...joining] }
}

/** Returns the whole list as it is sent. */
export const postedMembers = (members: Members) =>
  everybody(members)
    .sort((a, b) => Number(b.participatorType ?? MEMBER_TYPE.member) - Number(a.participatorType ?? MEMBER_TYPE.member))
    .map(({ participator, participatorType, fromConfig }) => ({
      participator,
      participatorType: participatorType === undefined ? undefined : String(participatorType),
      fromConfig: fromConfig ?? null,
    }))
