import { followUps } from '../data/followUp'
import { projects } from '../data/project'
import { discussionOf } from '../store/comments'
import { authorOf } from '../store/people'
import { records } from '../store/records'

records('routineFollowUpRecord', {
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
