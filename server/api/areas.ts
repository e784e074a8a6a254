import type { Area } from '../area'
import { bugList } from './bugList'
import { comment } from './comments'
import { customer } from './customer'
import { demand } from './demand'
import { dept, role } from './dept'
import { routineFollowUpRecord } from './followUp'
import { forecastLists } from './forecast'
import { linkman } from './linkman'
import { accountMenus, login } from './login'
import { businessConf, dictionary, dynamic, userConf } from './modules'
import { agent, cooperativePartner, original } from './partner'
import { product } from './product'
import { engineerBatchProgress, engineeringBatchProgress, fabData, fzProgressSummary, returnPlan, unonlineSummary } from './production'
import { project } from './project'
import { region } from './region'
import { approval, bizRelative } from './relations'
import { projectTask } from './task'
import { account, sms, user } from './user'
import { wiki } from './wiki'
import { versionLogs, workBench } from './workBench'
import { workflow } from './workflow'

/** Everything the server answers below `Api/`: a new area is one more name here. */
export const areas: Pick<Area, 'operations'>[] = [
  login, accountMenus, account, sms, user, dept, role, region, workBench, versionLogs,
  userConf, businessConf, dictionary, dynamic,
  customer, cooperativePartner, agent, original, routineFollowUpRecord, linkman, demand, product, bugList, wiki, projectTask, workflow, project,
  comment, bizRelative, approval,
  ...forecastLists, fzProgressSummary, returnPlan, unonlineSummary, fabData, engineerBatchProgress, engineeringBatchProgress,
]
