import type { ListPicker } from '@/business/pickers/choices'
import { participantChoice } from '@/business/pickers/participants'
import { answerEvent } from '@/kit/answers'
import type { Opener } from '@/kit/payloads'
import { listOf } from '@/kit/http'
import type { Code, ProjectId } from '@/shared/codes'
import type { ProjectMember } from '@/shared/people'

export interface ParticipantsParam extends Opener {
  projectId: ProjectId
  selectIds?: Code[]
  selectNames?: string[]
}

/** Chooses the participants of a new task among the project's members. */
export const newParticipants: ListPicker<ParticipantsParam> = {
  rows: async (page) =>
    (
      await listOf(page.ajaxGet<ProjectMember[]>('Api/project/queryParticipator', { id: page.pageParam.projectId }))
    )?.map(participantChoice),
  many: true,
  chosen: ({ selectIds = [], selectNames = [] }) => selectIds.map((key, i) => ({ key, text: selectNames[i] ?? '' })),
  answer: (param, chosen) =>
    answerEvent(param, 'taskMemberAddEvent', {
      selectIds: chosen.map(({ key }) => key),
      selectNames: chosen.map(({ text }) => text),
    }),
}
