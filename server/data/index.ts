/** The data with which the server starts. Each module has a file with its sample records. */
import { comments } from '../store/comments'
import { messages } from '../store/messages'
import type { InitialData } from '../store/world'
import { addSampleApprovals } from './approvalSamples'
import { sampleComments } from './comments'
import { sampleFile } from './files'
import { menus, scopes } from './menus'
import { sampleMessages } from './messages'
import { depts, ownFirm, partnerFirm, sampleUsers, roles, SAMPLE_PASSWORD } from './people'

export const initialData: InitialData = {
  firms: [ownFirm, partnerFirm],
  depts,
  roles,
  users: sampleUsers,
  password: SAMPLE_PASSWORD,
  menus,
  scopes,
  file: sampleFile,
  samples: { [comments.code]: sampleComments, [messages.code]: sampleMessages },
  addHistory: addSampleApprovals,
}
