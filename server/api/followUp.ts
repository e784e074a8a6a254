import { discussionOf } from '../comments'
import { followUps } from '../data/followUp'
import { records } from '../records'

export const routineFollowUpRecord = records('routineFollowUpRecord', {
  ...followUps,
  also: ({ id, createUser }, ask) => ({
    createUserPortrait: ask.address(ask.world.person(createUser)?.portraitUrl ?? ''),
    projectList: [],
    ...discussionOf(ask, followUps.code, id),
  }),
})
