/*
 * Defines the notes that staff write about contacts with customers, checks the visit and voice
 * recording sent with them, and generates samples. `complete` hands the request to helpers that
 * return the values to store or refuse the request. Samples come from two sources, random talks
 * and recorded visits; both are brought into one shape, merged by time and then turned into
 * records. A sample refers to contacts, projects and visits of its own customer, so those tables
 * are read first.
 */
import { same } from '@/shared/codes'
import { keysOf } from '@/shared/dictionaries'
import { GROUP_TYPE } from '@/shared/fieldConf'
import { FOLLOW_UPS } from '@/shared/modules'
import type { Context } from '../store/area'
import { timeAfter } from '../store/dates'
import {
  fieldsOf,
  files,
  frequent,
  lines,
  notInLists,
  pictures,
  relation,
  required,
  select,
  system,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { recordsIn, textIn } from '../store/input'
import { refuse } from '../store/outcome'
import { Random } from '../store/random'
import { grouped, type Stored } from '../store/table'
import type { World } from '../store/world'
import { customerMeetings, customers } from './customer'
import { boardPicture, measurements } from './details'
import { contactOfCustomer, linkmen } from './linkman'
import { projects } from './project'
import { visits } from './visits'

/** A note on a contact with a customer, and the next steps. */
export interface FollowUp extends Stored {
  followContent: string
  followPlan: string
  followUpMethod: string
  customerId: number | ''
  linkmanId: number | ''
  /** A project's workflow id. */
  associatedProjects: number | ''
  /** The visit that the note is about. */
  signinId: number | ''
  /**
   * Holds at most one note when taken from a form; the samples have none.
   */
  voiceRecordList: VoiceNote[]
}

interface VoiceNote {
  /** The recording's name in the object store. */
  voiceName: string
  /** In milliseconds. */
  recordTime: number
}

/**
 * One minute in milliseconds.
 */
const MAX_NOTE_LENGTH = 60_000
const METHODS = ['电话沟通', '上门拜访', '微信沟通', '邮件往来']
/**
 * The position of 上门拜访 in `METHODS`, counted from 1; it must follow if the list is reordered.
 */
const VISIT = 2
/**
 * Each row is what was discussed and the plan that follows from it. These are for talks without a
 * visit; `VISITS` holds those for visits.
 */
const TALKS = [
  ['介绍了新一代低功耗型号，对方研发愿意评估。', '寄评估板，下周约技术交流。'],
  ['确认样品测试进度：常温通过，高温还差最后一组数据。', '周五拿到高温数据后一起复盘。'],
  ['对方反馈交期偏长，希望锁定下季度用量。', '和计划部门确认备货方案。'],
  ['核对上月对账单，无差异。', ''],
]
const VISITS = [
  ['拜访采购和研发，现有供应商年底停产一款主力型号。\n客户希望引脚兼容替换。', '三天内给出替换清单。'],
  ['和研发一起看了样机的温升，散热余量不足。', '下周带两版布局建议再来。'],
  ['参观新产线，确认下半年的用量和交货节奏。', '整理备货计划，发给采购确认。'],
  ['现场处理来料问题，判定是包装受潮，已换货。', '和仓库确认防潮包装。'],
]

const visitField = {
  fieldType: GROUP_TYPE.visit,
  formCode: 'signinId',
  fieldName: '定位打卡',
  ...notInLists,
  ifFilter: '0',
}
/** Filters use other names for some fields. */
const forFilters = { ...system, ...notInLists, isDetailField: '0' }

/**
 * The project appears twice because forms and filters name it differently: the first entry is
 * switched off for filters, and the entries made with `forFilters` stay out of lists and details.
 */
const fields = fieldsOf(FOLLOW_UPS, [
  lines('followContent', '跟进内容', required),
  files('voiceRecord', '语音', notInLists),
  lines('followPlan', '下次跟进计划'),
  select('followUpMethod', '跟进方式', [1, ...METHODS], required),
  relation('customerId', 'customerName', '客户', 'customer', frequent),
  relation('linkmanId', 'linkmanName', '联系人', 'linkman'),
  // Filters use `projectId`.
  relation('associatedProjects', 'associatedProjects', '关联项目', 'workflow', { ifFilter: '0' }),
  visitField,
  pictures('followUpImage', '图片', notInLists),
  files('followUpFile', '附件', notInLists),
  relation('initiator', 'initiator', '发起人', 'user', forFilters),
  relation('projectId', 'projectId', '关联项目', 'workflow', forFilters),
])

/** Returns the project in which the form was opened, if any. */
const projectOfForm = ({ world, input }: Context) =>
  world
    .table(projects)
    .all()
    .find(({ relId }) => same(relId, input.projectId))?.id ?? ''

/** Returns the visit's id; refuses visits of other users or to other customers. */
function visitIn({ world, user, input }: Context, customerId: unknown) {
  // A visit is optional, so a note without one passes.
  if (!input.signinId) return ''
  const visit = world.table(visits).find(input.signinId)
  // An unknown id finds no visit, and the missing creator then fails the comparison with the user,
  // so this one test also covers visits that do not exist. The customer must be the one entered in
  // the same form.
  if (visit?.createUser !== user.id || !same(visit.customerId, customerId)) refuse('定位打卡与客户不符，请重新选择')
  return visit.id
}

/** Returns at most one note, of a minute at most. */
const notesIn = ({ world, input }: Context): VoiceNote[] =>
  recordsIn(input.voiceRecordList, '语音')
    .slice(0, 1)
    .map(({ voiceName, recordTime }) => {
      // The input is turned into an object name first, and that name is both looked up and stored,
      // so the check applies to the very recording the note will refer to.
      const name = world.objects.nameOf(textIn(voiceName, '语音'))
      if (!world.objects.get(name)) refuse('语音不存在，请重新录音')
      // A length that is missing or not a number becomes 0, and 75,000 is cut to 60,000.
      return { voiceName: name, recordTime: Math.min(MAX_NOTE_LENGTH, Number(recordTime) || 0) }
    })

export const followUps: RecordModule<FollowUp> = {
  code: FOLLOW_UPS,
  title: 'followContent',
  fields,
  owners: ['createUser'],
  dependentField: contactOfCustomer,
  // A project entered in the form wins over the one in which the form was opened. The latter is
  // found by its `relId`, but its `id` is what gets stored. The visit is checked against the
  // customer from the same input.
  complete: ({ customerId, associatedProjects }, ctx) => ({
    voiceRecordList: notesIn(ctx),
    signinId: visitIn(ctx, customerId),
    associatedProjects: associatedProjects || projectOfForm(ctx),
  }),
  sample(world) {
    // Talks, visit reports and attachments all draw from this one generator in turn, so changing
    // the number of draws in one changes the results of the next.
    const random = new Random('followUps')
    const key = keysOf(FOLLOW_UPS)
    // Keeps one contact for each customer, the last in the table if there are several.
    const contacts = new Map(
      world
        .table(linkmen)
        .all()
        .map(({ companyId, id }) => [companyId, id]),
    )
    // Groups the projects once, instead of searching the whole table for each note.
    const projectsOf = grouped(world.table(projects).all(), (project) => project.customerId)
    // Each source is separate, so the joined list has to be sorted to put the notes in order of
    // time.
    return [...talks(world, random), ...reports(world, random)]
      .sort((a, b) => (a.createTime < b.createTime ? -1 : 1))
      .map(({ customer, texts, createTime, followUpMethod, signinId }) => {
        const [followContent, followPlan] = texts
        // Each of the two kinds of attachment is drawn separately with a chance of 15 percent, so
        // a note can have both, one or none.
        const attach = (maker: typeof measurements, field: string) =>
          random.chance(0.15) ? [maker(world, random, field, customer.chargeUser, createTime)] : []
        // The note belongs to the person in charge of the customer. It is linked to the first of
        // the customer's projects that was created before the note, so it never refers to a later
        // project; if there is none, the link stays blank.
        return {
          accKey: customer.accKey,
          createUser: customer.chargeUser,
          createTime,
          followContent,
          followPlan,
          followUpMethod: key(1, followUpMethod),
          customerId: customer.id,
          linkmanId: contacts.get(customer.id)!,
          signinId,
          voiceRecordList: [],
          associatedProjects: projectsOf(customer.id).find((project) => project.createTime < createTime)?.id ?? '',
          bizAttachmentList: [...attach(boardPicture, 'followUpImage'), ...attach(measurements, 'followUpFile')],
        }
      })
  },
}

/** Follow-ups by phone or in writing. */
const talks = (world: World, random: Random) =>
  customerMeetings(world, 450, 300, random).map(({ time: createTime, customer }) => ({
    createTime,
    customer,
    texts: random.pick(TALKS),
    followUpMethod: random.pick([1, 3, 4]),
    signinId: '' as const,
  }))

/** One follow-up for each visit, written soon after it. */
const reports = (world: World, random: Random) =>
  world
    .table(visits)
    .all()
    .map(({ id, customerId, leaveTime }) => ({
      createTime: timeAfter(leaveTime, 0, random.whole(3, 50)),
      customer: world.table(customers).find(customerId)!,
      texts: random.pick(VISITS),
      followUpMethod: VISIT,
      signinId: id,
    }))
