import { severalUsers, type ListPicker } from '@/business/pickers/choices'
import { participantChoice } from '@/business/pickers/participants'
import type { Opener, SelectedUsers } from '@/kit/payloads'
import { listOf } from '@/kit/http'
import type { ProjectId } from '@/shared/codes'
import type { ProjectMember } from '@/shared/people'

export interface ParticipantsParam extends Opener, Partial<SelectedUsers> {
  projectId: ProjectId
}

/** Chooses the participants of a new task among the project's members. */
export const newParticipants: ListPicker<ParticipantsParam> = {
  ...severalUsers('taskMemberAddEvent'),
  rows: async (page) =>
    (
      await listOf(page.ajaxGet<ProjectMember[]>('Api/project/queryParticipator', { id: page.pageParam.projectId }))
    )?.map(participantChoice),
}
