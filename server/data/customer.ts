/*
 * Defines the customer records and generates the samples that demands, follow-ups and other
 * records build on. `complete` supplies the owner and the values that users do not enter, while
 * `sample` makes a customer for each generated working time. `customerMeetings` pairs later times
 * with customers already recorded by then, moving through the table once. That works only while
 * the table is in order of creation time, so the samples must stay in the order in which their
 * times are generated.
 */
import { keysOf } from '@/shared/dictionaries'
import { CUSTOMERS } from '@/shared/modules'
import {
  choices,
  date,
  early,
  earlyName,
  fieldsOf,
  files,
  frequent,
  lines,
  notInLists,
  number,
  pictures,
  region,
  relation,
  required,
  select,
  system,
  text,
  toggle,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import { districtCodes } from '../store/regions'
import type { Stored } from '../store/table'
import type { World } from '../store/world'
import { boardPicture, fieldChange, randomFollowers } from './details'
import { partners } from './partner'
import { ownFirm, partnerFirm, restrictedTo, SALES } from './people'
import { firmNames } from './words'

export interface Customer extends Stored {
  customerName: string
  customerAddressCode: string
  customerIndustry: string
  cooperationState: string
  backgroundSurvey: string
  employeeNum: number | ''
  developerNum: number | ''
  /**
   * Holds several keys in one string, joined with semicolons.
   */
  productLines: string
  establishDate: string
  isKeyCustomer: string
  /**
   * The unit is ten thousand yuan, as the label says, so 50 means 500,000.
   */
  creditLimit: number | ''
  chargeUser: number
  noFollowUpDayNum: number
  /** The partner that serves the customer, if any. */
  cooperativePartnerId: number | ''
}

const INDUSTRIES = ['电源', '电动工具', '汽车电子', 'LED', '家电', '工业控制']
/**
 * The order is the course of a cooperation: `sample` takes the entry before the current state as
 * the previous state.
 */
const STATES = ['初访', '洽谈', '成交', '售后']
const LINES = ['充电器', '电机驱动', '照明模组', '电池管理', '传感器', '主控板']

/**
 * The number that leads each option list is the first argument of `key` below, so the two must
 * change together.
 */
const fields = fieldsOf(CUSTOMERS, [
  text('customerName', '公司名称', required),
  region('customerAddressCode', '所在地址'),
  select('customerIndustry', '所属行业', [1, ...INDUSTRIES], required),
  select('cooperationState', '合作状态', [2, ...STATES], { ...required, ...early }),
  lines('backgroundSurvey', '背景调查'),
  number('employeeNum', '人员规模', 0),
  number('developerNum', '研发人员数', 0),
  relation('chargeUser', 'chargeUserName', '负责人', 'user', { ...frequent, ...earlyName }),
  choices('productLines', '产品线', [3, ...LINES]),
  date('establishDate', '成立日期', notInLists),
  toggle('isKeyCustomer', '重点客户'),
  number('creditLimit', '信用额度（万元）', 2, { ifMicrometer: '1', ...restrictedTo({ depts: [14], editors: [104] }) }),
  pictures('customerImage', '公司照片', notInLists),
  files('customerFile', '资料附件', notInLists),
  number('noFollowUpDayNum', '未跟进天数', 0, { ...system, ...early }),
  relation('cooperativePartnerId', 'cooperativePartnerName', '合作伙伴', 'cooperativePartner', system),
])

/** The customer that also uses the system. */
const PARTNER_FIRM = 7

const SURVEYS = [
  '主营产品年出货约百万台，采购由总部统一管理，样品认证周期三个月。',
  '现有方案交期不稳定，正在寻找第二供应商。\n技术负责人关注待机功耗和温升。',
  '新厂房年底投产，明年用量预计翻倍。',
  '研发团队独立选型，决策快，重视原厂技术支持。',
  '',
]

const key = keysOf(CUSTOMERS)

export const customers: RecordModule<Customer> = {
  code: CUSTOMERS,
  title: 'customerName',
  fields,
  owners: ['chargeUser', 'createUser'],
  isPreloaded: true,
  // The customer goes to the current user if no owner was entered. The last two values are fixed
  // and do not depend on the input, because both are system fields.
  complete: ({ chargeUser, isKeyCustomer }, { user }) => ({
    chargeUser: chargeUser || user.id,
    isKeyCustomer: isKeyCustomer || '0',
    noFollowUpDayNum: 0,
    cooperativePartnerId: '',
  }),
  sample(world) {
    const random = new Random('customers')
    const nextName = firmNames(random)
    // Partners are drawn from a generator of their own, so these draws do not shift the values
    // that `random` gives the other fields.
    const partnerRandom = new Random('agents')
    const allPartners = world.table(partners).all()
    // The index serves to place the partner firm at one fixed position in the list.
    return world.workingTimes(200 * world.scale, 700, random).map((createTime, i) => {
      // A name is drawn for every customer, even for the one that gets the partner firm's name
      // instead, so the draws are the same for each record.
      const name = nextName()
      const chargeUser = random.pick(SALES)
      const state = random.whole(1, STATES.length)
      // Gives multiples of ten from 30 to 4,000.
      const employeeNum = random.whole(3, 400) * 10
      // Developers are 5 to 30 percent of the staff: 400 employees at 12 percent give 48. Days of
      // the founding date stop at 28, so the date exists in every month. A customer past the first
      // state also gets one recorded change: state 3 gives a change from 洽谈 to 成交, since the list
      // counts from 0 and states from 1.
      return {
        accKey: ownFirm.accKey,
        createUser: chargeUser,
        createTime,
        customerName: i === PARTNER_FIRM ? partnerFirm.name : name,
        customerAddressCode: random.pick(districtCodes),
        customerIndustry: key(1, random.whole(1, INDUSTRIES.length)),
        cooperationState: key(2, state),
        backgroundSurvey: random.pick(SURVEYS),
        employeeNum,
        developerNum: Math.round((employeeNum * random.whole(5, 30)) / 100),
        productLines: random
          .some(
            LINES.map((_, i) => key(3, i + 1)),
            random.whole(1, 3),
          )
          .join(';'),
        establishDate: `${random.whole(1995, 2022)}-${String(random.whole(1, 12)).padStart(2, '0')}-${String(random.whole(1, 28)).padStart(2, '0')}`,
        isKeyCustomer: random.chance(0.2) ? '1' : '0',
        creditLimit: random.whole(5, 300),
        chargeUser,
        noFollowUpDayNum: random.whole(0, 60),
        cooperativePartnerId: partnerRandom.chance(0.4) ? partnerRandom.pick(allPartners).id : '',
        followers: randomFollowers(random),
        bizAttachmentList: random.chance(0.3)
          ? [boardPicture(world, random, 'customerImage', chargeUser, createTime)]
          : [],
        changes:
          state > 1
            ? [
                fieldChange(
                  'cooperationState',
                  '合作状态',
                  STATES[state - 2],
                  STATES[state - 1],
                  chargeUser,
                  createTime,
                ),
              ]
            : [],
      }
    })
  },
}

/** Returns random meetings with customers, oldest first. Each customer existed at the time of the meeting. */
export function customerMeetings(world: World, count: number, days: number, random: Random) {
  const all = world.table(customers).all()
  // Counts the customers created before the current meeting. It is kept between meetings, and
  // since their times ascend it never has to go back.
  let existing = 0
  return world.workingTimes(count * world.scale, days, random).map((time) => {
    // The comparison is strict, so a customer created at the very time of the meeting does not
    // count. With customers from days 1, 5 and 9 and a meeting on day 6, the count stops at 2.
    while (existing < all.length && all[existing].createTime < time) existing++
    // The upper bound is inclusive, hence the minus one: a count of 2 allows indexes 0 and 1.
    return { time, customer: all[random.whole(0, existing - 1)] }
  })
}
