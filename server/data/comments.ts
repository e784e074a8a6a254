/*
 * Generates sample comments on records of several modules. `sampleComments` walks through the
 * tables, picks somewhat less than half of the records at random and passes each to
 * `discussionAbout`, which turns one scripted conversation into dated comments by two people. One
 * random generator runs through the whole process, so adding a table or changing the order of the
 * draws changes the comments that follow. The result is sorted by time across the modules.
 */
import { BUGS, DEMANDS, FOLLOW_UPS, PRODUCTS, WIKI, WORK_REPORTS } from '@/shared/modules'
import { COMMENT_TYPE } from '@/shared/recordTypes'
import type { Comment } from '../store/comments'
import { timeAfter } from '../store/dates'
import { Random } from '../store/random'
import type { New, Stored, Table } from '../store/table'
import type { World } from '../store/world'
import { bugs } from './bugList'
import { demands } from './demand'
import { demandSteps } from './demandSteps'
import { boardPicture, measurements } from './details'
import { followUps } from './followUp'
import { COLLEAGUE_IDS } from './people'
import { products } from './product'
import { wikis } from './wiki'
import { workReports } from './workReport'

/** Sample discussions for each module, comment by comment. */
const DISCUSSIONS = {
  [DEMANDS]: [
    ['客户问样品什么时候能寄出？', '明天上午寄，快递单号稍后发。', '收到，我转告客户。'],
    ['这个电压范围我们现有型号能覆盖吗？', '可以，余量大约15%，评估板数据见附件。'],
    ['客户希望下周三之前拿到参考设计。', '原理图今天给，布局建议周二给。'],
  ],
  [BUGS]: [
    ['已经复现，只在冷机上电时出现。', '麻烦把波形发一下。', '波形在附件里，通道1是输出。'],
    ['这批不良品先隔离，等分析结论。', '好的，已经通知仓库。'],
  ],
  [WIKI]: [['写得很清楚，建议补一张布局示意图。', '已补充，在图片里。'], ['低温那一段能不能给个具体数字？']],
  [PRODUCTS]: [
    ['规格书的温度曲线更新了吗？', '更新了，附件是最新版本。'],
    ['交期最近有变化，报价前请先和供应链确认。'],
  ],
  [FOLLOW_UPS]: [['下次拜访我一起去。', '好，时间定了告诉你。'], ['对方关心的交期问题有结论了吗？']],
  [WORK_REPORTS]: [
    ['测试数据发我一份。', '在附件里。'],
    ['进度可以，下周把风险单独列出来。', '好的。'],
  ],
}

export function sampleComments(world: World): New<Comment>[] {
  const random = new Random('comments')
  // Demands and their steps share a code, and a comment refers to its record only by code and id.
  // The scripts for demands therefore serve both tables.
  const discussed: [string, Table<Stored>][] = [
    [DEMANDS, world.table(demands)],
    [BUGS, world.table(bugs)],
    [WIKI, world.table(wikis)],
    [PRODUCTS, world.table(products)],
    [DEMANDS, world.table(demandSteps)],
    [FOLLOW_UPS, world.table(followUps)],
    [WORK_REPORTS, world.table(workReports)],
  ] as [string, Table<never>][]
  // The tables are handled one after another, so their comments are out of order until the final
  // sort, which compares the times as strings.
  return discussed
    .flatMap(([code, records]) =>
      records
        .all()
        .filter(() => random.chance(0.45))
        .flatMap((record) => discussionAbout(world, random, code, record)),
    )
    .sort((a, b) => (a.createTime < b.createTime ? -1 : 1))
}

function discussionAbout(
  world: World,
  random: Random,
  businessCode: string,
  { id, accKey, createUser, createTime }: Stored,
): New<Comment>[] {
  // The creator is left out of the draw, so the two speakers are different people.
  const authors = [createUser, random.pick(COLLEAGUE_IDS.filter((id) => id !== createUser))]
  let time = createTime
  // The code must be a key of `DISCUSSIONS`; the cast hides a missing one from the type checker,
  // and the pick would then have no list to choose from.
  return random.pick(DISCUSSIONS[businessCode as unknown as keyof typeof DISCUSSIONS]).map((commentContent, i) => {
    // Each comment is timed from the previous one, so a reply is later than what it answers.
    time = timeAfter(time, 0, random.whole(3, 240))
    // Comment 0 comes from the colleague, comment 1 from the record's creator, comment 2 from the
    // colleague again.
    const author = authors[(i + 1) % 2]
    // The wording decides the attachment, so a comment that mentions one really has it. 附件 is
    // tested first and would win if a text held both words.
    const attached = /附件/.test(commentContent)
      ? [measurements(world, random, 'commentAttachment', author, time)]
      : /图片/.test(commentContent)
        ? [boardPicture(world, random, 'commentImage', author, time)]
        : []
    return {
      accKey,
      createUser: author,
      createTime: time,
      businessCode,
      businessIdStr: String(id),
      commentContent,
      commentType: COMMENT_TYPE.discussion,
      bizAttachmentList: attached,
    }
  })
}
