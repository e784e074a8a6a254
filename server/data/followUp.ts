import { fieldsOf, files, frequent, keysOf, lines, notInLists, pictures, relation, required, select } from '../store/fields'
import type { Module } from '../store/module'
import { Random } from '../store/random'
import { grouped, type Stored } from '../store/table'
import { customers } from './customer'
import { linkmen } from './linkman'
import { projects } from './project'

/** What somebody has done with a customer, and what comes next. */
export interface FollowUp extends Stored {
  followContent: string
  followPlan: string
  followUpMethod: string
  customerId: number | ''
  linkmanId: number | ''
  /** A project's workflow id. */
  associatedProjects: number | ''
}

const METHODS = ['电话沟通', '上门拜访', '微信沟通', '邮件往来']
const TALKS = [
  ['介绍了新一代低功耗型号，对方研发愿意评估。', '寄评估板，下周约技术交流。'],
  ['确认样品测试进度：常温通过，高温还差最后一组数据。', '周五拿到高温数据后一起复盘。'],
  ['对方反馈交期偏长，希望锁定下季度用量。', '和计划部门确认备货方案。'],
  ['拜访采购和研发，现有供应商年底停产一款主力型号。\n客户希望引脚兼容替换。', '三天内给出替换清单。'],
  ['核对上月对账单，无差异。', ''],
]

const fields = fieldsOf('1012', [
  lines('followContent', '跟进内容', required),
  lines('followPlan', '下次跟进计划'),
  select('followUpMethod', '跟进方式', [1, ...METHODS], required),
  relation('customerId', 'customerName', '客户', 'customer', frequent),
  relation('linkmanId', 'linkmanName', '联系人', 'linkman'),
  relation('associatedProjects', 'associatedProjects', '关联项目', 'workflow'),
  pictures('followUpImage', '图片', notInLists),
  files('followUpFile', '附件', notInLists),
])

export const followUps: Module<FollowUp> = {
  code: '1012',
  title: 'followContent',
  fields,
  owners: ['createUser'],
  sample(world) {
    const random = new Random('followUps')
    const key = keysOf('1012')
    const contacts = new Map(world.table(linkmen).all().map(({ companyId, id }) => [companyId, id]))
    const all = world.table(customers).all()
    const projectsOf = grouped(world.table(projects).all(), (project) => project.customerId)
    // Customers come in the order in which they were won, and so do the times.
    let known = 0
    return world.times(600 * world.scale, 300, random).map((createTime) => {
      while (known < all.length && all[known].createTime < createTime) known++
      const customer = all[random.whole(0, known - 1)]
      const [followContent, followPlan] = random.pick(TALKS)
      return {
        accKey: customer.accKey,
        createUser: customer.chargeUser,
        createTime,
        followContent,
        followPlan,
        followUpMethod: key(1, random.whole(1, METHODS.length)),
        customerId: customer.id,
        linkmanId: contacts.get(customer.id)!,
        associatedProjects: projectsOf(customer.id).find((project) => project.createTime < createTime)?.id ?? '',
      }
    })
  },
}
