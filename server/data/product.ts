/*
 * Defines the products: the shape of a record, the fields of its form, and the sample records of
 * the own firm. The lists of categories, packages and uses feed both the choices of the form and
 * the samples. Records hold the keys of choices, not their texts, so the numbers in the `select`
 * and `choices` lists have to agree with those passed to `key`.
 */
import { keysOf } from '@/shared/dictionaries'
import { PRODUCTS } from '@/shared/modules'
import {
  choices,
  date,
  early,
  fieldsOf,
  files,
  frequent,
  lines,
  notInLists,
  number,
  pictures,
  region,
  required,
  select,
  text,
  toggle,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import { districtCodes } from '../store/regions'
import type { Stored } from '../store/table'
import { boardPicture, measurements, randomFollowers } from './details'
import { ownFirm, restrictedTo } from './people'

/**
 * Numbers may be '' when nothing is entered, so check before calculating with them. `applications`
 * holds several keys joined by semicolons, and `ifEnabled` is the text '1' or '0'.
 */
export interface Product extends Stored {
  productModel: string
  customerMaterialsNo: string
  productCategory: string
  packageType: string
  applications: string
  inputVoltage: string
  unitPrice: number | ''
  costPrice: number | ''
  leadTime: number | ''
  launchDate: string
  originAddressCode: string
  ifEnabled: string
  productDetail: string
}

const CATEGORIES = ['线性稳压器', '降压转换器', '电池充电管理', 'LED驱动', '电机驱动', '电压检测']
/**
 * Paired with `CATEGORIES` by position: the second category goes with 53. A category without a
 * series would put "undefined" into the model names.
 */
const SERIES = ['51', '53', '62', '70', '84', '90']
const PACKAGES = ['SOT-23', 'SOP-8', 'DFN-10', 'QFN-16', 'TSSOP-14']
const USES = ['消费电子', '工业控制', '汽车电子', '医疗', '通信']
const DETAILS = [
  '低静态电流，内置过温与短路保护。\n评估板随时可寄。',
  '宽输入电压，适合电池供电设备；外围元件少于六个。',
  '兼容上一代引脚，量产良率稳定。',
]

/**
 * The number that opens a list of choices identifies its dictionary. The cost price is open to
 * department 14 for viewing, that is to users 101, 111 and 112, and to user 109 for editing.
 */
const fields = fieldsOf(PRODUCTS, [
  text('productModel', '产品型号', required),
  text('customerMaterialsNo', '客户料号', frequent),
  select('productCategory', '产品类别', [1, ...CATEGORIES], { ...required, ...early }),
  select('packageType', '封装', [2, ...PACKAGES], early),
  choices('applications', '应用领域', [3, ...USES]),
  text('inputVoltage', '输入电压'),
  number('unitPrice', '单价', 4, { ...early, ifMicrometer: '1' }),
  number('costPrice', '成本价', 4, { ifMicrometer: '1', ...restrictedTo({ depts: [14], editors: [109] }) }),
  number('leadTime', '交期（天）', 0),
  date('launchDate', '量产日期'),
  region('originAddressCode', '产地', notInLists),
  toggle('ifEnabled', '启用'),
  lines('productDetail', '产品说明'),
  pictures('productImage', '产品图片', notInLists),
  files('productFile', '规格资料', notInLists),
])

const key = keysOf(PRODUCTS)

export const products: RecordModule<Product> = {
  code: PRODUCTS,
  title: 'productModel',
  fields,
  isPreloaded: true,
  // Enables a product unless told otherwise. An explicit '0' survives, because a non-empty string
  // is truthy.
  complete: ({ ifEnabled }) => ({ ifEnabled: ifEnabled || '1' }),
  sample(world) {
    const random = new Random('products')
    // The index makes the model names unique: the seventh product gets 007 after its series. The
    // properties draw from one generator in the order written, so moving them changes the sample.
    return world.workingTimes(80 * world.scale, 900, random).map((createTime, i) => {
      // Zero-based, to index `SERIES`; the keys count from 1, hence the `category + 1` below.
      const category = random.whole(0, CATEGORIES.length - 1)
      const createUser = random.pick([109, 110])
      // Drawn in ten-thousandths to fit the four decimals of the field: 800 becomes 0.08 and
      // 42,000 becomes 4.2. The cost price is 45 to 70 percent of it, rounded likewise: a price of
      // 2 at 50 percent gives 10,000 / 10,000 = 1.
      const unitPrice = random.whole(800, 42_000) / 10_000
      return {
        accKey: ownFirm.accKey,
        createUser,
        createTime,
        productModel: `YLY${SERIES[category]}${String(i + 1).padStart(3, '0')}${random.pick(['A', 'B', 'Q', ''])}`,
        customerMaterialsNo: `M-${random.digits(4)}-${random.digits(4)}`,
        productCategory: key(1, category + 1),
        packageType: key(2, random.whole(1, PACKAGES.length)),
        applications: random
          .some(
            USES.map((_, n) => key(3, n + 1)),
            random.whole(1, 3),
          )
          .join(';'),
        inputVoltage: random.pick(['2.5V-5.5V', '4.5V-18V', '6V-40V', '9V-60V']),
        unitPrice,
        costPrice: Math.round(unitPrice * random.whole(45, 70) * 100) / 10_000,
        leadTime: random.pick([14, 28, 42, 56]),
        launchDate: createTime.slice(0, 10),
        originAddressCode: random.pick(districtCodes),
        ifEnabled: random.chance(0.92) ? '1' : '0',
        productDetail: random.pick(DETAILS),
        followers: randomFollowers(random),
        bizAttachmentList: [
          boardPicture(world, random, 'productImage', createUser, createTime),
          ...(random.chance(0.5) ? [measurements(world, random, 'productFile', createUser, createTime)] : []),
        ],
      }
    })
  },
}
