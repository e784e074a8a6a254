/*
 * Describes a picker for several users, whose rows are the members of the project given in the
 * page's parameters.
 */
import { severalUsers, type ListPicker } from '@/business/pickers/choices'
import { findMembers, participantChoice } from '@/business/pickers/participants'
import type { Opener, SelectedUsers } from '@/kit/payloads'
import type { ProjectId } from '@/shared/codes'

export interface ParticipantsParam extends Opener, Partial<SelectedUsers> {
  projectId: ProjectId
}

/** Chooses the participants of a new task among the project's members. */
export const newParticipants: ListPicker<ParticipantsParam> = {
  ...severalUsers('taskMemberAddEvent'),
  // Comes after the spread to take precedence over its `rows`. A missing member list stays
  // undefined instead of becoming an empty one.
  rows: async (page) => (await findMembers(page, page.pageParam.projectId))?.map(participantChoice),
}
