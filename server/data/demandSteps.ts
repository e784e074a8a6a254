import dayjs from 'dayjs'
import { timeAfter } from '../store/dates'
import { Random } from '../store/random'
import type { New, Stored } from '../store/table'
import { defineTable, type World } from '../store/world'
import { demands, type Demand } from './demand'
import { boardPicture, measurements } from './details'

/** A step in the progress of a demand. */
export interface DemandStep extends Stored {
  demandId: number
  followUpContent: string
  /** The picture's name in the object store. */
  followUpRecordImage: string
  /** 1 when the step is done. */
  followUpState: number
}

/** One for each state of a demand. */
const PROGRESS = [
  '已和客户确认输入电压、负载条件和年用量。',
  '推荐型号与参考设计已发给客户，研发正在评估。',
  '二十颗样品和一块评估板已寄出。\n客户预计下周开始测试。',
  '第一轮测试通过，温升和纹波都合格，数据见附件。',
  '首批小批量订单已确认，交期四周。',
  '量产稳定，资料已归档。',
]
const MAX_STEP_DAYS = 9

export const demandSteps = defineTable<DemandStep>({
  code: 'demandStep',
  // The app files comments on steps under the code of demands, so the ids of both must differ.
  firstId: 1_000_001,
  sample(world) {
    const random = new Random('demandSteps')
    const all = world.table(demands).all()
    const latest = dayjs(all.at(-1)?.createTime)
    return all
      .flatMap((demand) => stepsOf(world, random, demand, latest.diff(demand.createTime, 'day')))
      .sort((a, b) => (a.createTime < b.createTime ? -1 : 1))
  },
})

function stepsOf(world: World, random: Random, demand: Demand, age: number): New<DemandStep>[] {
  const state = Number(demand.demandState.slice(-4))
  const days = Math.min(age, state * MAX_STEP_DAYS)
  return PROGRESS.slice(0, state).map((followUpContent, i) => {
    const createUser = demand.chargeUser || demand.createUser
    const createTime = timeAfter(demand.createTime, Math.floor((days * (i + 1)) / state), (i + 1) * 4)
    return {
      accKey: demand.accKey,
      createUser,
      createTime,
      demandId: demand.id,
      followUpContent,
      followUpRecordImage: /评估板/.test(followUpContent)
        ? boardPicture(world, random, '', createUser, createTime).dicKey
        : '',
      followUpState: i + 1 < state || state === PROGRESS.length ? 1 : 0,
      bizAttachmentList: /附件/.test(followUpContent)
        ? [measurements(world, random, 'demandFile ', createUser, createTime)]
        : [],
    }
  })
}
