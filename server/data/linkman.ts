/*
 * Defines the contacts at customers and partners, with their fields, rights and sample records. A
 * contact points to its company with `companyId` and `companyType` together. `COMPANIES` links
 * that type to a module code in both directions: `filters` and `complete` go from code to type,
 * `companyCodeOf` from type to code. `complete` takes the company from the record under which the
 * contact is added, and `contactOfCustomer` checks that a chosen contact fits a customer.
 */
import { entryOf, same } from '@/shared/codes'
import { COMPANY_TYPE } from '@/shared/dictionaries'
import { CONTACTS, CUSTOMERS, PARTNERS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import type { Context } from '../store/area'
import {
  date,
  fieldsOf,
  filteredByText,
  frequent,
  lines,
  notInLists,
  relation,
  required,
  select,
  system,
  text,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { refuse } from '../store/outcome'
import { Random } from '../store/random'
import { recordsOf } from '../store/records'
import { hasRight } from '../store/rights'
import type { Stored } from '../store/table'
import { customers } from './customer'
import { partners } from './partner'
import { samplePhone } from './people'
import { personName } from './words'

interface Linkman extends Stored {
  linkmanName: string
  linkmanRole: string
  phone: string
  mail: string
  /** The contact's employer, a customer or partner. */
  companyId: number
  /**
   * A value of `COMPANIES`; another value counts as a customer when the view right is checked.
   */
  companyType: string
  birthday: string
  remark: string
}

/** The company types, by module. */
const COMPANIES: Record<string, string | undefined> = {
  [CUSTOMERS]: COMPANY_TYPE.customer,
  [PARTNERS]: COMPANY_TYPE.partner,
}
/** Returns the module of a contact's company. */
export const companyCodeOf = (companyType: unknown) =>
  Object.keys(COMPANIES).find((code) => COMPANIES[code] === companyType) ?? CUSTOMERS

/**
 * The main contact of a sample company gets one of the first four, so their order matters.
 */
const ROLES = ['采购经理', '研发总监', '硬件工程师', '项目经理', '采购专员', '总经理', '品质主管']

const fields = fieldsOf(CONTACTS, [
  text('linkmanName', '姓名', required),
  text('linkmanRole', '职务', { ...frequent, ...filteredByText }),
  text('phone', '手机', { ...required, appFieldWidth: 120 }),
  text('mail', '邮箱', { appFieldWidth: 160 }),
  relation('companyId', 'companyName', '所属公司', 'customer', { ...system, fieldCode: 'companyId' }),
  select('companyType', '公司类型', [2, '客户', '合作伙伴'], system),
  date('birthday', '生日', notInLists),
  lines('remark', '备注'),
])

export const linkmen: RecordModule<Linkman> = {
  code: CONTACTS,
  title: 'linkmanName',
  fields,
  owners: ['createUser'],
  // The view right of the company's module decides: a partner's contact needs the view right for
  // partners.
  isVisible: ({ companyType }, ctx) => hasRight(ctx, companyCodeOf(companyType) + RIGHT.view),
  // Users who may edit a customer may add contacts to it.
  addRights: [CONTACTS + RIGHT.addContact, CONTACTS + RIGHT.add, CUSTOMERS + RIGHT.edit],
  // With a `businessId` the list is narrowed to one company, by id and type; without one it gets
  // no filter.
  filters: ({ businessId, businessCode }) =>
    businessId ? { companyId: businessId, companyType: entryOf(COMPANIES, businessCode) } : {},
  // A contact added on its own gets company 0 and the customer type. Under a record of a module
  // that `COMPANIES` lacks, such as an order, it is refused.
  complete(_, ctx) {
    const { businessCode, businessId } = ctx.input
    if (!businessId) return { companyId: 0, companyType: COMPANIES[CUSTOMERS] }
    const { module, one } = recordsOf(ctx, businessCode)
    return {
      companyId: one(businessId).id,
      companyType: COMPANIES[module.code] ?? refuse('联系人只能属于客户或合作伙伴'),
    }
  },
  // Partner ids start at 100,001 to keep them apart from customer ids, so the id alone is enough
  // here. For a customer's contact nothing is found and no name is added.
  extras: ({ companyId }, { world }) => {
    const partner = world.table(partners).find(companyId)
    return partner ? { companyName: partner.companyName } : {}
  },
  sample: (world) => [
    ...contactsOf(world.table(partners).all(), COMPANIES[PARTNERS]!, new Random("partners' linkmen")),
    ...contactsOf(world.table(customers).all(), COMPANIES[CUSTOMERS]!, new Random('linkmen')),
  ],
}

/** A contact must belong to the record's customer. */
export const contactOfCustomer = {
  key: 'linkmanId',
  owner: 'customerId',
  // An unknown contact leaves both values undefined and fails the type check, which also keeps out
  // a partner's contact.
  isValid({ world }: Context, id: unknown, customerId: unknown) {
    const { companyId, companyType } = world.table(linkmen).find(id) ?? {}
    return same(companyId, customerId) && companyType === COMPANIES[CUSTOMERS]
  },
} as const

/** Returns one to three contacts for each company, the main contact first. */
const contactsOf = (companies: Stored[], companyType: string, random: Random) =>
  companies.flatMap(({ id, accKey, createUser, createTime }) =>
    Array.from({ length: random.whole(1, 3) }, (_, i) => {
      const linkmanName = personName(random)
      return {
        accKey,
        createUser,
        createTime,
        linkmanName,
        linkmanRole: i === 0 ? random.pick(ROLES.slice(0, 4)) : random.pick(ROLES),
        phone: samplePhone(random),
        mail: `contact${random.digits(4)}@company${id}.example`,
        companyId: id,
        companyType,
        birthday: '',
        remark: random.chance(0.2) ? '习惯用电话沟通，上午较忙。' : '',
      }
    }),
  )
