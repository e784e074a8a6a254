import { AUTHORITY, FILE_TYPE, type FileAuthority } from '@/shared/resources'
import { Random } from '../store/random'
import type { New, Stored } from '../store/table'
import { defineTable, type World } from '../store/world'
import { sizeOf } from './details'
import { ownFirm } from './people'
import { products } from './product'

interface FilePermission {
  id: number
  subjectId: number
  subjectType: string
  authority: FileAuthority
}

/** A file or folder in the firm's public area. */
export interface Resource extends Stored {
  showName: string
  fileType: number
  /** The file's name in the object store; empty for folders. */
  dicKey: string
  fileSize: number
  /** The folder that contains it; 0 at the top level. */
  parentId: number
  /** Whether all users who can open the parent folder can see it. */
  allcan: boolean
  permissions: FilePermission[]
}

/** The kinds of generated files, and their suffixes. */
const KINDS = { datasheet: 'pdf', measurements: 'csv', prices: 'csv', board: 'svg', minutes: 'txt' }
type Kind = keyof typeof KINDS

interface Plan {
  name: string
  /** The creator; by default the creator of the parent folder. */
  by?: number
  /** The rights of single users. */
  rights?: Record<number, FileAuthority>
  /** Whether only the users in `rights` can see it. */
  isClosed?: true
  kind?: Kind
  below?: Plan[]
}

const { view, manage, edit } = AUTHORITY

const filesOf = (kind: Kind, ...names: string[]): Plan[] =>
  names.map((name) => ({ name: `${name}.${KINDS[kind]}`, kind }))

function plans(world: World): Plan[] {
  const models = world.table(products).all()
  const series = products.fields.find(({ formCode }) => formCode === 'productCategory')!.dictionaryList!
  const weeks = Array.from({ length: 40 }, (_, i) => world.today.subtract(40 - i, 'week').format('YYYY-MM-DD'))
  return [
    {
      name: '产品资料',
      by: 109,
      rights: { 110: edit, 103: manage, 107: manage },
      below: series.map(({ dicKey, dicValue = String(dicKey) }) => ({
        name: dicValue,
        below: models
          .filter(({ productCategory }) => productCategory === dicKey)
          .map(({ productModel }) => ({
            name: productModel,
            below: [
              ...filesOf('datasheet', `${productModel}规格书`),
              ...filesOf('measurements', `${productModel}测试数据`),
              ...filesOf('board', `${productModel}评估板`, `${productModel}参考布局`),
            ],
          })),
      })),
    },
    {
      name: '应用工程',
      by: 107,
      rights: { 103: edit, 108: edit, 102: manage },
      below: [
        {
          name: '参考设计',
          below: filesOf('board', '无线充电底座', '电动工具控制板', '车载照明驱动', '工业网关电源', '医疗手持设备'),
        },
        {
          name: '测试报告',
          by: 103,
          below: filesOf('measurements', '高低温循环', '满载温升', '静电放电', '传导干扰', '老化一千小时', '跌落试验'),
        },
        {
          name: '失效分析',
          by: 108,
          isClosed: true,
          rights: { 103: view, 109: edit },
          below: filesOf('minutes', '开尔文电阻开裂', '批次混料', '回流焊虚焊'),
        },
      ],
    },
    {
      name: '销售工具',
      by: 104,
      rights: { 102: edit, 105: edit, 106: manage },
      below: [
        ...filesOf('prices', '标准价格表', '代理商价格表'),
        ...filesOf('datasheet', '选型手册'),
        {
          name: '特价记录',
          isClosed: true,
          rights: { 102: view },
          below: filesOf('prices', '第一季度特价', '第二季度特价'),
        },
      ],
    },
    {
      name: '成本核算',
      by: 109,
      isClosed: true,
      rights: { 110: manage },
      below: filesOf('prices', '晶圆成本', '封装成本'),
    },
    {
      name: '培训资料',
      by: 110,
      below: filesOf('datasheet', ...Array.from({ length: 22 }, (_, i) => `电源基础第${i + 1}课`)),
    },
    { name: '会议纪要', by: 101, below: filesOf('minutes', ...weeks.map((day) => `周会${day}`)) },
    ...filesOf('minutes', '资料归档须知').map((file) => ({ ...file, by: 101 })),
  ]
}

export const resources = defineTable<Resource>({
  code: 'resource',
  sample(world) {
    const random = new Random('resources')
    const found: New<Resource>[] = []
    // Folders must be older than their contents, so they are created level by level.
    let level = plans(world).map((plan) => ({ plan, by: plan.by!, parentId: 0 }))
    while (level.length) {
      level = level.flatMap(({ plan, by, parentId }) => {
        // The table numbers records in this order, from 1.
        const id = found.push(resourceOf(world, random, plan, by, parentId))
        return (plan.below ?? []).map((below) => ({ plan: below, by: below.by ?? by, parentId: id }))
      })
    }
    world.workingTimes(found.length, 400, random).forEach((createTime, i) => Object.assign(found[i], { createTime }))
    return found
  },
})

function resourceOf(
  world: World,
  random: Random,
  { name, rights = {}, isClosed, kind }: Plan,
  createUser: number,
  parentId: number,
): New<Resource> {
  // A data sheet shows the product number in its file name.
  const number = (kind === 'datasheet' && /\d{5}/.exec(name)?.[0]) || random.whole(1, 400)
  const dicKey = kind ? `velmor_sample-${kind}-${number}.${KINDS[kind]}` : ''
  return {
    accKey: ownFirm.accKey,
    createUser,
    createTime: '',
    parentId,
    showName: name,
    dicKey,
    fileType: !kind ? FILE_TYPE.folder : kind === 'board' ? FILE_TYPE.picture : FILE_TYPE.file,
    fileSize: dicKey ? sizeOf(world, dicKey) : 0,
    allcan: !isClosed,
    permissions: Object.entries(rights).map(([subjectId, authority]) => ({
      id: world.nextId(),
      subjectId: Number(subjectId),
      subjectType: '角色',
      authority,
    })),
  }
}
