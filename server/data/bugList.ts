/*
 * Defines the bug records: their form fields, a default state and generated samples. Choices are
 * stored as keys made from a list number and a position, and the same list numbers link the field
 * definitions to the samples. Each sample takes its customer and product from an existing demand,
 * so the demands table has to yield records before bugs can be generated.
 */
import { keysOf } from '@/shared/dictionaries'
import { BUGS } from '@/shared/modules'
import {
  choices,
  date,
  fieldsOf,
  files,
  frequent,
  lines,
  notInLists,
  number,
  pictures,
  relation,
  required,
  select,
  text,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import type { Stored } from '../store/table'
import { demands } from './demand'
import { boardPicture, measurements, randomFollowers } from './details'
import { ENGINEERS, ownFirm } from './people'

export interface Bug extends Stored {
  bugTitle: string
  bugState: string
  severity: string
  customerId: number | ''
  productId: number | ''
  /**
   * Holds several keys in one string, joined with semicolons.
   */
  phases: string
  sampleNum: number | ''
  foundDate: string
  bugDetail: string
  solution: string
  chargeUser: number | ''
}

/**
 * The order matters: keys refer to positions, and `sample` relies on the last two states being the
 * ones that follow a solution.
 */
const STATES = ['待确认', '分析中', '已解决', '已关闭']
const SEVERITIES = ['轻微', '一般', '严重']
const PHASES = ['打样', '小批量', '量产', '售后']
/**
 * Each row holds a title, a description and a solution; whether a row has a solution decides which
 * states its samples can get.
 */
const PROBLEMS = [
  ['上电瞬间输出过冲', '输入12V快速上电时输出瞬间到5.8V，持续约40微秒。', '软启动电容由10nF改为47nF。'],
  ['高温下无法启动', '环境温度85℃时约3%样品无法启动，冷却后恢复。', ''],
  ['负载切换时纹波超标', '负载由0.1A跳到2A时纹波约120mV，要求80mV以内。', '输出端增加一颗22uF陶瓷电容。'],
  ['待机电流偏大', '整机待机电流比规格书高约35微安。', ''],
  ['通信偶发中断', '电机启动时控制板偶发复位，疑似电源跌落。', '调整布线并加大输入电容。'],
]

const fields = fieldsOf(BUGS, [
  text('bugTitle', '标题', required),
  select('bugState', '状态', [1, ...STATES], frequent),
  select('severity', '严重程度', [2, ...SEVERITIES], required),
  relation('productId', 'productModel', '产品', 'product', frequent),
  relation('customerId', 'customerName', '客户', 'customer'),
  choices('phases', '出现阶段', [3, ...PHASES]),
  number('sampleNum', '不良数量', 0),
  date('foundDate', '发现日期'),
  lines('bugDetail', '问题描述', frequent),
  lines('solution', '解决方案'),
  relation('chargeUser', 'chargeUserName', '负责人', 'user'),
  pictures('bugImage', '图片', notInLists),
  files('bugFile', '附件', notInLists),
])

/**
 * The first argument is the number that leads an option list in `fields`, the second a position
 * counted from 1. So `key(1, 1)` is 待确认 and `key(2, 3)` is 严重.
 */
const key = keysOf(BUGS)

export const bugs: RecordModule<Bug> = {
  code: BUGS,
  title: 'bugTitle',
  fields,
  // Keeps a state that was entered and otherwise starts the bug at the first one.
  complete: ({ bugState }) => ({ bugState: bugState || key(1, 1) }),
  sample(world) {
    const random = new Random('bugs')
    const cases = world.table(demands).all()
    return world.workingTimes(120 * world.scale, 300, random).map((createTime) => {
      // Both ids come from the same demand, so the bug names a product that this customer has
      // asked about.
      const { customerId, productId } = random.pick(cases)
      const [title, bugDetail, solution] = random.pick(PROBLEMS)
      const createUser = random.pick(ENGINEERS)
      // A problem with a solution gets state 3 or 4, solved or closed; one without gets 1 or 2, so
      // no open bug shows a solution.
      return {
        accKey: ownFirm.accKey,
        createUser,
        createTime,
        bugTitle: `${title}（批次${random.digits(4)}）`,
        bugState: key(1, solution ? random.whole(3, 4) : random.whole(1, 2)),
        severity: key(2, random.whole(1, SEVERITIES.length)),
        customerId,
        productId,
        phases: random
          .some(
            PHASES.map((_, i) => key(3, i + 1)),
            random.whole(1, 2),
          )
          .join(';'),
        sampleNum: random.whole(1, 40),
        foundDate: createTime.slice(0, 10),
        bugDetail,
        solution,
        chargeUser: random.pick(ENGINEERS),
        followers: randomFollowers(random),
        bizAttachmentList: random.chance(0.6)
          ? [
              boardPicture(world, random, 'bugImage', createUser, createTime),
              measurements(world, random, 'bugFile', createUser, createTime),
            ]
          : [],
      }
    })
  },
}
