import { discussionOf } from '../comments'
import { followUps } from '../data/followUp'
import { projects } from '../data/project'
import { authorOf } from '../people'
import { records } from '../records'

export const routineFollowUpRecord = records('routineFollowUpRecord', {
  ...followUps,
  also({ id, createUser, associatedProjects }, ask) {
    const project = ask.world.table(projects).find(associatedProjects)
    return {
      ...authorOf(ask, createUser),
      associatedProjectsId: associatedProjects,
      projectList: project ? [{ id: project.relId, projectName: project.workflowName, workflowId: project.id }] : [],
      ...discussionOf(ask, followUps.code, id),
    }
  },
})
