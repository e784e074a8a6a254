import { same } from '@/shared/codes'
import { PARTNER_TYPE } from '@/shared/dictionaries'
import { AGENTS, MANUFACTURERS } from '@/shared/modules'
import { PROJECT_STATE } from '@/shared/nodes'
import { customers } from '../data/customer'
import { partners, type Partner } from '../data/partner'
import { projects, type Project } from '../data/project'
import type { Context } from '../store/area'
import { paged } from '../store/paging'
import { moduleList, readOperations, records, recordsOf } from '../store/records'
import { progressOf } from './projectPlans'

const customersOf = ({ world }: Context, { id }: Partner) => world.table(customers).where('cooperativePartnerId', id)

/** Returns the projects of a partner's customers, in which the partner takes part. */
function projectsOf(ctx: Context, partner: Partner) {
  const ids = new Set(customersOf(ctx, partner).map(({ id }) => id))
  return recordsOf<Project>(ctx, projects.code)
    .all()
    .filter(({ customerId }) => ids.has(customerId))
}

records('cooperativePartner', partners)
  .get('queryPage', (ctx) =>
    moduleList<Partner>(ctx, partners.code, (partner, shown) => ({
      ...shown,
      customerNums: customersOf(ctx, partner).filter(recordsOf(ctx, customers.code).canRead).length,
      projectIngNums: projectsOf(ctx, partner).filter(({ workflowState }) => workflowState === PROJECT_STATE.ongoing)
        .length,
    })),
  )
  /** Returns the projects of the partner whose account a user manages. */
  .get('queryCooperativeProjectPage', (ctx) => {
    const partner = ctx.all().find(({ accountAdminUserId }) => same(accountAdminUserId, ctx.input.projectParticipator))
    return paged(partner ? projectsOf(ctx, partner) : [], ctx.input, (project) => ({
      id: project.relId,
      projectName: project.workflowName,
      projectStage: progressOf(ctx, project).linkName,
    }))
  })
  .get(`${AGENTS}/:id/findCooperativePartner`, ({ one, formReply }) => formReply(one()))
  /** Forms read the address of a manufacturer as a text, and its region from `addressMap`. */
  .get(`${MANUFACTURERS}/:id/findCooperativePartner`, ({ one, formReply, displayReply }) => {
    const { companyAddressCode, ...partner } = formReply(one())
    return {
      ...partner,
      companyAddressCode: displayReply(one()).companyAddressCode,
      addressMap: { companyAddressCode },
    }
  })

/** Fields that link partners treat each type of partner as a module of its own. */
const partnersOf = (apiName: string, kind: string) =>
  readOperations(apiName, {
    ...partners,
    isVisible: ({ cooperativePartnerCompanyType }) => cooperativePartnerCompanyType === kind,
  })

partnersOf('agent', PARTNER_TYPE.agent)
partnersOf('original', PARTNER_TYPE.manufacturer)
