/*
 * Adapts the shared picker of several users to report copies, taking its rows from the opener's
 * parameters.
 */
import { personChoice, severalUsers, type ListPicker } from '@/business/pickers/choices'
import type { Opener, SelectedUsers } from '@/kit/payloads'
import type { UserInfo } from '@/shared/people'

export interface ReportCopyParam extends Opener, Partial<SelectedUsers> {
  userList?: Pick<UserInfo, 'id' | 'nickname'>[]
}

/** The recipients of a copy of a report. */
export const copyRecipients: ListPicker<ReportCopyParam> = {
  ...severalUsers('reportMemberAddEvent'),
  // An opener that passes no `userList` gets an empty picker, not an error.
  rows: ({ pageParam: { userList = [] } }) => userList.map(personChoice),
}
