import { same } from '@/shared/codes'
import { PARTNER_TYPE } from '@/shared/dictionaries'
import { AGENTS, MANUFACTURERS } from '@/shared/modules'
import { PROJECT_STATE } from '@/shared/nodes'
import { customers } from '../data/customer'
import { partners, type Partner } from '../data/partner'
import { projects, type Project } from '../data/project'
import type { Ask } from '../store/area'
import { paged } from '../store/paging'
import { moduleList, reading, records, recordsOf } from '../store/records'
import { progressOf } from './projectPlans'

const customersOf = ({ world }: Ask, { id }: Partner) => world.table(customers).below('cooperativePartnerId', id)

/** A partner takes part in the projects of its customers. */
function projectsOf(ask: Ask, partner: Partner) {
  const ids = new Set(customersOf(ask, partner).map(({ id }) => id))
  return recordsOf<Project>(ask, projects.code)
    .all()
    .filter(({ customerId }) => ids.has(customerId))
}

records('cooperativePartner', partners)
  .get('queryPage', (ask) =>
    moduleList<Partner>(ask, partners.code, (partner, shown) => ({
      ...shown,
      customerNums: customersOf(ask, partner).filter(recordsOf(ask, customers.code).sees).length,
      projectIngNums: projectsOf(ask, partner).filter(({ workflowState }) => workflowState === PROJECT_STATE.goingOn)
        .length,
    })),
  )
  /** The projects in which a partner takes part, which is known by the person who looks after its account. */
  .get('queryCooperativeProjectPage', (ask) => {
    const partner = ask.all().find(({ accountAdminUserId }) => same(accountAdminUserId, ask.input.projectParticipator))
    return paged(partner ? projectsOf(ask, partner) : [], ask.input, (project) => ({
      id: project.relId,
      projectName: project.workflowName,
      projectStage: progressOf(ask.world, project).linkName,
    }))
  })
  .get(`${AGENTS}/:id/findCooperativePartner`, ({ one, stored }) => stored(one()))
  /** Forms take a manufacturer's address as a text and its region from `addressMap`. */
  .get(`${MANUFACTURERS}/:id/findCooperativePartner`, ({ one, stored, shown }) => {
    const { companyAddressCode, ...partner } = stored(one())
    return { ...partner, companyAddressCode: shown(one()).companyAddressCode, addressMap: { companyAddressCode } }
  })

/** Fields that link a partner know each kind as a module of its own. */
const partnersOf = (word: string, kind: string) =>
  reading(word, { ...partners, shownTo: ({ cooperativePartnerCompanyType }) => cooperativePartnerCompanyType === kind })

partnersOf('agent', PARTNER_TYPE.agent)
partnersOf('original', PARTNER_TYPE.manufacturer)
