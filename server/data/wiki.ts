/*
 * Defines the knowledge entries: their form fields, who may read them, and the sample entries.
 * Posted reading rights go through readers, both when an entry is added and when it is changed,
 * and are stored in the exact form that isVisible tests later. The sample entries repeat a few
 * fixed notes for random products.
 */
import { same } from '@/shared/codes'
import { keysOf } from '@/shared/dictionaries'
import { WIKI } from '@/shared/modules'
import { WIKI_READERS } from '@/shared/recordTypes'
import {
  choices,
  fieldsOf,
  files,
  lines,
  notInLists,
  number,
  pictures,
  relation,
  required,
  select,
  system,
  text,
} from '../store/fields'
import { recordsIn, textIn } from '../store/input'
import type { Input } from '../store/area'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import type { Stored } from '../store/table'
import { measurements, randomFollowers } from './details'
import { ENGINEERS, ownFirm } from './people'
import { products } from './product'

/** Whether a role may read an entry. */
interface RoleAccess {
  businessCode: string
  ifEnabled: number
  roleId: number
  roleName: string
}

export interface Wiki extends Stored {
  wikiTitle: string
  wikiCategory: string
  wikiContent: string
  keywords: string
  /**
   * Can be an empty string instead of an id, so check it before looking up the product.
   */
  productId: number | ''
  likeNum: number
  /** 2: only the roles enabled in the list may read it. */
  dataAuthType: number
  /**
   * Matters only when dataAuthType is the value for chosen roles; isVisible ignores the list
   * otherwise.
   */
  authBusinessDataList: RoleAccess[]
}

const CATEGORIES = ['应用笔记', '常见问题', '设计规范', '测试方法']
const KEYWORDS = ['布线', '散热', '选型', '可靠性', '测试']
const NOTES = [
  [
    '功率电感怎么选',
    '先按纹波电流的30%估算感值，再核对饱和电流至少留20%余量。\n低温下饱和电流会下降，户外应用请另外确认。',
  ],
  ['反馈走线的三条规则', '1. 反馈点取自输出电容之后。\n2. 走线远离开关节点。\n3. 分压电阻靠近芯片放置。'],
  ['送样前的检查清单', '确认封装与丝印、随货附测试数据、登记客户料号与收件人。'],
  ['温升测试方法', '满载运行三十分钟后读数，热电偶贴在芯片表面中心，记录环境温度。'],
  ['客户常问：待机功耗如何测', '断开指示灯和外接负载，用毫瓦级功率计取五分钟平均值。'],
]

/**
 * The leading 1 and 2 number the option lists of category and keywords. The sample passes the same
 * numbers to key, so change them together.
 */
const fields = fieldsOf(WIKI, [
  text('wikiTitle', '标题', required),
  select('wikiCategory', '分类', [1, ...CATEGORIES], required),
  lines('wikiContent', '内容', required),
  choices('keywords', '关键词', [2, ...KEYWORDS]),
  relation('productId', 'productModel', '相关产品', 'product'),
  pictures('wikiImage', '图片', notInLists),
  files('wikiFile', '附件', notInLists),
  number('likeNum', '点赞数', 0, system),
])

const key = keysOf(WIKI)

/** Reads from a posted form who may read the entry. */
const readers = ({ dataAuthType, authBusinessDataList }: Input) => ({
  dataAuthType: same(dataAuthType, WIKI_READERS.chosenRoles) ? WIKI_READERS.chosenRoles : WIKI_READERS.all,
  authBusinessDataList: recordsIn(authBusinessDataList, '可见角色').map(({ ifEnabled, roleId, roleName }) => ({
    businessCode: WIKI,
    ifEnabled: same(ifEnabled, 1) ? 1 : 0,
    roleId: Number(roleId),
    roleName: textIn(roleName, '角色'),
  })),
})

export const wikis: RecordModule<Wiki> = {
  code: WIKI,
  title: 'wikiTitle',
  fields,
  // The author can read an entry even if no enabled role matches, so an empty role list leaves it
  // to the author alone. The strict comparison with chosenRoles relies on readers storing the
  // constant itself, not the posted value.
  isVisible: ({ dataAuthType, authBusinessDataList, createUser }, { user }) =>
    dataAuthType !== WIKI_READERS.chosenRoles ||
    createUser === user.id ||
    authBusinessDataList.some(({ ifEnabled, roleId }) => same(ifEnabled, 1) && same(roleId, user.roleId)),
  complete: (_, { input }) => ({ likeNum: 0, ...readers(input) }),
  // A change that does not mention dataAuthType must leave the rights alone. Without this check
  // readers would take the missing value for "all" and open a restricted entry to everybody.
  completeChange: (posted) => (posted.dataAuthType === undefined ? {} : readers(posted)),
  sample(world) {
    const random = new Random('wikis')
    const models = world.table(products).all()
    return world.workingTimes(60 * world.scale, 600, random).map((createTime, i) => {
      // The notes are used in turn: with five notes, i = 7 gives 7 % 5 = 2, the third one. From
      // the second round on, the title starts with the product's model, to tell the repeats apart.
      const [title, wikiContent] = NOTES[i % NOTES.length]
      const product = random.pick(models)
      const createUser = random.pick([...ENGINEERS, 109, 110])
      return {
        accKey: ownFirm.accKey,
        createUser,
        createTime,
        wikiTitle: i < NOTES.length ? title : `${product.productModel} ${title}`,
        wikiCategory: key(1, random.whole(1, CATEGORIES.length)),
        wikiContent,
        keywords: random
          .some(
            KEYWORDS.map((_, n) => key(2, n + 1)),
            random.whole(1, 3),
          )
          .join(';'),
        productId: product.id,
        likeNum: random.whole(0, 30),
        dataAuthType: WIKI_READERS.all,
        authBusinessDataList: [],
        followers: randomFollowers(random),
        bizAttachmentList: random.chance(0.3) ? [measurements(world, random, 'wikiFile', createUser, createTime)] : [],
      }
    })
  },
}
