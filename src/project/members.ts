import type { User } from '@/business/pickers/participants'
import { rowsOf, type Field, type FormRow, type Values } from '@/fields/field'
import { same, type Code } from '@/shared/codes'
import { MEMBER_TYPE, type WorkflowNode } from '@/shared/nodes'
import type { ProjectMember } from '@/shared/people'

/** The roles in the order in which pages show the members. All others are plain members. */
const LEADING: Code[] = [MEMBER_TYPE.owner, MEMBER_TYPE.subOwner]
const isOf =
  (type: Code) =>
  ({ participatorType }: ProjectMember) =>
    same(participatorType, type)
const isLeading = (member: ProjectMember) => LEADING.some((type) => isOf(type)(member))
export const sortedMembers = (all: ProjectMember[]) => [
  ...LEADING.flatMap((type) => all.filter(isOf(type))),
  ...all.filter((member) => !isLeading(member)),
]

/** Returns the members as the participant picker expects them. */
export const groupedMembers = (all: ProjectMember[]) => ({
  li_participatorType_9: all.find(isOf(MEMBER_TYPE.owner)),
  ul_participatorType_5: all.filter(isOf(MEMBER_TYPE.subOwner)),
  ul_participatorType_1: all.filter((member) => !isLeading(member)),
})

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

/** The names of roles, which plain members have none of. */
export const ROLES: Record<string, string> = { [MEMBER_TYPE.owner]: '负责人', [MEMBER_TYPE.subOwner]: '子负责人' }

/** The members of a project as a field of a form: a row for each, with their role. */
export const MEMBERS: Field = {
  key: 'members',
  kind: 'rows',
  label: '项目成员',
  fields: [
    { key: 'participator', kind: 'option', label: '成员' },
    {
      key: 'participatorType',
      kind: 'option',
      label: '角色',
      options: Object.entries({ ...ROLES, [MEMBER_TYPE.member]: '成员' }).map(([dicKey, dicValue]) => ({
        dicKey,
        dicValue,
      })),
    },
  ],
}
export const memberRows = (members: ProjectMember[]): FormRow[] =>
  members.map((member) => ({ id: member.participator, values: { ...member } }))
export const membersIn = (values: Values) =>
  rowsOf(values[MEMBERS.key]).map((row) => row.values as Partial<ProjectMember> as ProjectMember)

/** The answer of the participant picker: all selected users by id, and the ids in order. */
interface Ticked {
  data: Record<string, object | undefined>
  maps: Code[]
}

/** Applies a choice among all colleagues to the members; `offered` are those that it started with. */
export function withTicked(members: ProjectMember[], offered: ProjectMember[], { data, maps }: Ticked) {
  const isAmong = (list: ProjectMember[], id: Code) => list.some(({ participator }) => same(participator, id))
  const hasLeft = ({ participator: id }: ProjectMember) => isAmong(offered, id) && !maps.some((each) => same(each, id))
  const joining = maps.filter((id) => !isAmong(offered, id) && !isAmong(members, id))
  return [...members.filter((member) => !hasLeft(member)), ...joining.map((id) => newMember(data[id] as User))]
}

const newMember = ({ id, nickname, portraitUrl }: User): ProjectMember => ({
  participator: id,
  participatorName: nickname,
  authUserList: [{ portraitUrl }],
  participatorType: MEMBER_TYPE.member,
})

/** Returns the whole list as it is sent. */
export const postedMembers = (members: ProjectMember[]) =>
  sortedMembers(members).map(({ participator, participatorType, fromConfig }) => ({
    participator,
    participatorType: participatorType === undefined ? undefined : String(participatorType),
    fromConfig: fromConfig ?? null,
  }))
