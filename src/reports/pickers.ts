import { personChoice, type ListPicker } from '@/business/pickers/choices'
import { answerEvent } from '@/kit/answers'
import type { Opener } from '@/kit/payloads'
import type { Code } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'

export interface ReportCopyParam extends Opener {
  userList?: Pick<UserInfo, 'id' | 'nickname'>[]
  /** The ids of the current recipients. */
  selectIds?: Code[]
  selectNames?: string[]
}

/** The recipients of a copy of a report. */
export const copyRecipients: ListPicker<ReportCopyParam> = {
  rows: ({ pageParam: { userList = [] } }) => userList.map(personChoice),
  many: true,
  chosen: ({ selectIds = [], selectNames = [] }) => selectIds.map((key, i) => ({ key, text: selectNames[i] ?? '' })),
  answer: (param, chosen) =>
    answerEvent(param, 'reportMemberAddEvent', {
      selectIds: chosen.map(({ key }) => key),
      selectNames: chosen.map(({ text }) => text),
    }),
}
