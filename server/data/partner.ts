import { keysOf, PARTNER_TYPE } from '@/shared/dictionaries'
import { PARTNERS } from '@/shared/modules'
import {
  date,
  fieldsOf,
  files,
  frequent,
  keyOf,
  lines,
  notInLists,
  region,
  required,
  select,
  text,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import { districtCodes } from '../store/regions'
import type { Stored } from '../store/table'
import { measurements } from './details'
import { ownFirm, partnerFirm } from './people'
import { firmNames } from './words'

export interface Partner extends Stored {
  companyName: string
  cooperativePartnerCompanyType: string
  companyAddressCode: string
  cooperationState: string
  businessScope: string
  signDate: string
  remark: string
  /** The user who manages the partner's account. */
  accountAdminUserId: number | ''
}

const STATES = ['洽谈中', '合作中', '已暂停']
const SCOPES = [
  '电源管理芯片代理，自有仓库和技术支持团队。',
  '模拟器件分销，覆盖家电与照明客户。',
  '方案设计与贴片加工。',
]

const fields = fieldsOf(PARTNERS, [
  text('companyName', '公司名称', required),
  // Each type of partner has its own list, so it needs no filter.
  select('cooperativePartnerCompanyType', '伙伴类型', [3, '代理商', '其他合作伙伴'], {
    ...required,
    isFilterField: '0',
  }),
  select('cooperationState', '合作状态', [1, ...STATES], frequent),
  region('companyAddressCode', '所在地址'),
  lines('businessScope', '业务范围'),
  date('signDate', '签约日期'),
  lines('remark', '备注', notInLists),
  files('agreementFile', '合作协议', notInLists),
])

/** The partner that also uses the system. */
const PARTNER_FIRM = 1

const key = keysOf(PARTNERS)
/** The `cooperationState` of a partner with whom the cooperation is paused. */
export const PAUSED = keyOf(fields, 'cooperationState', '已暂停')

export const partners: RecordModule<Partner> = {
  code: PARTNERS,
  // Contacts refer to customers and partners by id alone, so the ids must differ.
  firstId: 100_001,
  title: 'companyName',
  fields,
  complete: () => ({ accountAdminUserId: '' }),
  extras: ({ accountAdminUserId }) => ({ accountAdminUserId }),
  sample(world) {
    const random = new Random('partners')
    const nextName = firmNames(random)
    return world.workingTimes(24, 800, random).map((createTime, i) => ({
      accKey: ownFirm.accKey,
      createUser: 104,
      createTime,
      companyName: i === PARTNER_FIRM ? partnerFirm.name : nextName(),
      cooperativePartnerCompanyType: i % 3 ? PARTNER_TYPE.agent : PARTNER_TYPE.manufacturer,
      companyAddressCode: random.pick(districtCodes),
      cooperationState: key(1, random.whole(1, STATES.length)),
      businessScope: random.pick(SCOPES),
      signDate: createTime.slice(0, 10),
      remark: '',
      accountAdminUserId: 5001 + i,
      bizAttachmentList: random.chance(0.5) ? [measurements(world, random, 'agreementFile', 104, createTime)] : [],
    }))
  },
}
