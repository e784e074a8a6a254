import { same } from '@/shared/codes'
import { isFound } from '@/shared/text'
import { isOpenTo, membersOf, projects, type Project } from '../data/project'
import { tasks } from '../data/task'
import { area } from '../store/area'
import { refuse } from '../store/outcome'
import { listOf, recordsOf } from '../store/records'
import { progressOf } from './projectPlans'

/** Projects by their project ids, as everything that belongs to one knows it. */
area('project')
  /** Who is in a project. Whoever is not is told nobody, and so that they are not. */
  .get('queryParticipator', (ask) => {
    const { world, user, address, input } = ask
    const found = world.table(projects).of(user.accKey).find(({ relId }) => same(relId, input.id)) ?? refuse('项目不存在或已被删除')
    if (!isOpenTo(found, user)) return []
    const executors = world.table(tasks).of(user.accKey).filter(({ workflowId }) => workflowId === found.id).map(({ taskExecutor }) => taskExecutor)
    return membersOf(found).map((member) => {
      const { id, nickname, portraitUrl } = world.person(member.participator)!
      return {
        ...member,
        projectId: found.relId,
        participatorName: nickname,
        authUserList: [{ id, nickname, portraitUrl: address(portraitUrl) }],
        taskCount: executors.filter((executor) => executor === id).length,
      }
    })
  })
  .get('queryPage', (ask) => listOf<Project>(ask, projects.code, (record, shown) => ({
    ...shown, id: record.relId, projectName: record.workflowName, projectStage: progressOf(ask.world, record).linkName,
  })))
  .get('queryDropDownList', (ask) => {
    const { projectName, customerId } = ask.input
    return recordsOf<Project>(ask, projects.code).all()
      .filter((record) => isFound(projectName, record.workflowName) && (!customerId || same(record.customerId, customerId)))
      .map(({ relId, workflowName }) => ({ key: relId, value: workflowName }))
  })
