/*
 * Defines what customers ask for: the form fields, the defaults and the generated samples. A
 * sample joins a random customer with a random product and copies the firm, address and contact
 * from that customer, so these agree with each other. Bugs, comments and the steps of a demand are
 * in turn generated from these records. The steps read the state back from its key and take the
 * last demand as the latest, so both the order of the states and the order of the samples matter.
 */
import { keysOf } from '@/shared/dictionaries'
import { DEMANDS } from '@/shared/modules'
import { dayAfter } from '../store/dates'
import {
  date,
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
  text,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import type { Stored } from '../store/table'
import { customers } from './customer'
import { boardPicture, fieldChange, measurements, randomFollowers } from './details'
import { contactOfCustomer, linkmen } from './linkman'
import { ENGINEERS } from './people'
import { products } from './product'

export interface Demand extends Stored {
  demandTitle: string
  demandState: string
  customerId: number | ''
  linkmanId: number | ''
  productId: number | ''
  applicationEnv: string
  productBatch: number | ''
  expectDate: string
  demandAddressCode: string
  demandDetail: string
  /**
   * May be blank while nobody has taken on the demand; the generated steps then name the creator
   * instead.
   */
  chargeUser: number | ''
}

const ENVIRONMENTS = ['室内常温', '户外', '车载', '高温工业现场']
/**
 * One line of progress text exists for each state in the same order, so adding or moving a state
 * here calls for the same change there.
 */
const STATES = ['待评估', '方案中', '送样', '小批量', '量产', '已关闭']
/**
 * Each row is a title and the matching description, picked together.
 */
const NEEDS = [
  ['待机功耗降到1mW以下', '整机需通过新能效标准，现有方案待机功耗偏高，希望提供替换型号和参考设计。'],
  ['替换停产电源芯片', '原用型号年底停产，要求引脚兼容，九月前完成验证。'],
  ['车载充电模块选型', '输入9V至36V，输出5V/3A，需提供温升与EMC数据。'],
  ['样品申请与评估板', '需要二十颗样品和一块评估板，用于第一轮功能验证。'],
  ['降低整体物料成本', '目标单板成本下降8%，可接受更换封装。'],
  ['电池保护方案升级', '四串锂电池包，过充保护精度要求提高到±20mV。'],
]

const fields = fieldsOf(DEMANDS, [
  text('demandTitle', '需求标题', required),
  select('demandState', '需求状态', [2, ...STATES]),
  relation('customerId', 'customerName', '客户', 'customer', required),
  relation('linkmanId', 'linkmanName', '联系人', 'linkman'),
  relation('productId', 'productModel', '产品', 'product', frequent),
  select('applicationEnv', '应用环境', [1, ...ENVIRONMENTS]),
  number('productBatch', '预计用量（K/年）', 0),
  date('expectDate', '期望日期'),
  region('demandAddressCode', '收样地址', notInLists),
  lines('demandDetail', '需求描述', frequent),
  relation('chargeUser', 'chargeUserName', '负责人', 'user'),
  pictures('demandImage', '图片', notInLists),
  files('demandFile', '附件', notInLists),
])

/**
 * List 1 is the environment and list 2 the state, as numbered in `fields`; positions count from 1.
 * The last four characters of a state's key are read elsewhere as its position.
 */
const key = keysOf(DEMANDS)

export const demands: RecordModule<Demand> = {
  code: DEMANDS,
  title: 'demandTitle',
  fields,
  owners: ['chargeUser', 'createUser'],
  dependentField: contactOfCustomer,
  // Without input, a demand starts as 待评估 and belongs to the current user.
  complete: ({ demandState, chargeUser }, { user }) => ({
    demandState: demandState || key(2, 1),
    chargeUser: chargeUser || user.id,
  }),
  sample(world) {
    const random = new Random('demands')
    const buyers = world.table(customers).all()
    const models = world.table(products).all()
    // Maps each customer to one contact. If a customer has several, the last one in the table
    // wins, because a later entry replaces an earlier one with the same key.
    const contacts = new Map(
      world
        .table(linkmen)
        .all()
        .map(({ companyId, id }) => [companyId, id]),
    )
    return world.workingTimes(260 * world.scale, 400, random).map((createTime) => {
      const customer = random.pick(buyers)
      const product = random.pick(models)
      const [title, demandDetail] = random.pick(NEEDS)
      const state = random.whole(1, STATES.length)
      // Only a demand in the first state can be without a person in charge, and about half of
      // those are. Otherwise it is the customer's own contact person in the firm or one of the
      // engineers.
      const chargeUser = state === 1 && random.chance(0.5) ? '' : random.pick([customer.chargeUser, ...ENGINEERS])
      // The title starts with the first three characters of the customer's name. Yearly use is a
      // multiple of ten from 10 to 800, in thousands. From the second state on, one change leads
      // to the current state: state 3 records 方案中 becoming 送样, entries 1 and 2 of the list.
      return {
        accKey: customer.accKey,
        createUser: customer.chargeUser,
        createTime,
        demandTitle: `${customer.customerName.slice(0, 3)} ${title}`,
        demandState: key(2, state),
        customerId: customer.id,
        linkmanId: contacts.get(customer.id)!,
        productId: product.id,
        applicationEnv: key(1, random.whole(1, ENVIRONMENTS.length)),
        productBatch: random.whole(1, 80) * 10,
        expectDate: random.chance(0.7) ? dayAfter(createTime, random.whole(20, 90)) : '',
        demandAddressCode: customer.customerAddressCode,
        demandDetail,
        chargeUser,
        followers: randomFollowers(random),
        bizAttachmentList: random.chance(0.3)
          ? [
              boardPicture(world, random, 'demandImage', customer.chargeUser, createTime),
              measurements(world, random, 'demandFile', customer.chargeUser, createTime),
            ]
          : [],
        changes:
          state > 1
            ? [
                fieldChange(
                  'demandState',
                  '需求状态',
                  STATES[state - 2],
                  STATES[state - 1],
                  customer.chargeUser,
                  createTime,
                ),
              ]
            : [],
      }
    })
  },
}
