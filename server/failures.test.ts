/*
 * Checks that an operation which fails at its very end leaves the stored data as it was and that
 * no notice reaches three listening people. Each case takes a path and a request maker, from
 * `rules` or from `more`, builds the request, takes a text snapshot of `world`, runs the operation
 * inside `transaction` and throws after it. A second snapshot must equal the first. The helpers
 * before the table create records that give a request something to change.
 */
import { expect, test } from 'vitest'
import { DECISION, FLOW_NODE } from '@/shared/approvals'
import { CUSTOMERS } from '@/shared/modules'
import { TASK_ROLE } from '@/shared/nodes'
import { ITEM_STATE } from '@/shared/reports'
import { customers } from './data/customer'
import { quotations } from './data/orders'
import { SAMPLE_PASSWORD } from './data/people'
import { tasks } from './data/task'
import { fieldId } from './data/templateParts'
import type { Input } from './store/area'
import type { User } from './store/firm'
import { messages } from './store/messages'
import { transaction } from './store/transaction'
import { grantAllBut, operationsAt, resultOf, rules, undone } from './testing/operations'
import {
  approval,
  approvalPoint,
  boss,
  colleague,
  customer,
  me,
  project,
  recordOf,
  report,
  task,
  world,
} from './testing/operations/records'
import type { Make } from './testing/operations/rules'

/** Ids may be skipped; wrong passwords count although they are refused; the rest is derived or never changes. */
const NOT_COMPARED = ['lastId', 'failedLogins', 'byId', 'byFirm', 'indexes', 'initialData', 'menus', 'step', 'field']

/** Returns all stored data as text. */
const storedData = () =>
  JSON.stringify(world, (key, value) =>
    NOT_COMPARED.includes(key) ? undefined : value instanceof Map ? [...value] : value,
  )

/** Returns the surroundings of the first difference; empty if there is none. */
function difference(before: string, after: string) {
  if (before === after) return ''
  const at = Array.from(after).findIndex((letter, i) => letter !== before[i])
  // A difference at 1200 gives characters 700 to 1299; one at 20 starts at 0, because a negative
  // start would make `slice` count from the end.
  return after.slice(Math.max(0, at - 500), at + 100)
}

function approvalCopy(user: User) {
  const made = approval(boss)
  const users = [{ id: 1, userId: user.id, status: DECISION.agreed, isRead: '1' as const }]
  const [{ step }] = made.nodes
  // The spread of `step` gives the added node a step object of its own, so the first node keeps
  // its type.
  made.nodes.push({ ...made.nodes[0], step: { ...step, type: FLOW_NODE.copied }, users })
  return made
}

const ITEM = {
  reportContentId: 1,
  businessCode: CUSTOMERS,
  businessId: 1,
  workReportContent: '',
  reportContentState: ITEM_STATE.open,
  reportExplain: '',
}

/**
 * The boss is handed to the project and listed as participant, so the removal request names
 * somebody who is there.
 */
const taskWithBoss = (user: User) => task(user, project(user, [boss]), { participants: [boss.id] })

function taskWithPoint(user: User) {
  const made = task(user)
  // Needs at least one stored task with points; without it `find` gives undefined and the
  // destructuring throws.
  const { points } = world
    .table(tasks)
    .all()
    .find((each) => each.points.length)!
  // Copying each point keeps changes to the new task's points out of the task they were taken
  // from.
  return Object.assign(made, { points: points.map((point) => ({ ...point })) })
}

/** Requests for operations that need no right, and those that change more than the requests in `rules`. */
const more: [path: string, makeRequest: Make<Input>][] = [
  ['login/login', () => ({ account: 'sales', password: SAMPLE_PASSWORD })],
  ['user/edit', ({ id }) => ({ id, nickname: '新', password: '新' })],
  ['userConf/updateShowField', () => ({ businessCode: '1003', userFiledList: [{ fieldId: 1 }] })],
  ['workBench/updateIsRead', (user) => ({ id: recordOf(messages, user, { userId: user.id, isRead: '0' }).id })],
  ['approval/updateUserByIsRead', (user) => ({ list: [approvalCopy(user).id] })],
  [
    'workflow/link/node/point/approvalWithFormData',
    (user) => ({ pointId: approvalPoint(user), data: { [fieldId('application')]: '医疗' } }),
  ],
  ['workflow/link/node/finishTaskNode', (user) => ({ nodeId: taskWithPoint(user).nodeId })],
  [
    'projectTask/addTaskParticipator',
    (user) => ({ taskId: taskWithBoss(user).id, participator: boss.id, participatorRole: TASK_ROLE.executor }),
  ],
  ['projectTask/removeTaskParticipator', (user) => ({ taskId: taskWithBoss(user).id, participator: boss.id })],
  ['customer/removeCustomerFollow', (user) => ({ customerId: recordOf(customers, user, { followers: [user.id] }).id })],
  [
    'ordermanagementPrice/insertDiscountPrice',
    (user) => {
      const { customerName, productId } = recordOf(quotations, user, { customerName: customer(user).id })
      return { customerName, productId, priceList: [{ price: 3 }] }
    },
  ],
  [
    'workReport/editWorkReportContent',
    (user) => {
      // The copy keeps the shared `ITEM` from being stored itself and altered by the operation.
      const { id, items } = report(user, user, { items: [{ ...ITEM }] })
      const workReportContentList = items.map(({ reportContentId }) => ({
        id: reportContentId,
        reportContentState: ITEM_STATE.done,
        reportExplain: '新',
      }))
      return { id, workReportContentList }
    },
  ],
  ['sms/sendVerificationCode', ({ phone }) => ({ phoneNum: phone })],
]

test.each([...rules.map(({ path, makeRequest }) => [path, makeRequest] as const), ...more])(
  '%s leaves nothing behind when it fails at its end',
  (path, makeRequest) =>
    undone(async () => {
      grantAllBut([])
      const notices: unknown[] = []
      const listening = [me, boss, colleague].map(({ id }) =>
        world.notices.listen(id, (notice) => notices.push(notice)),
      )
      for (const operation of operationsAt(path)) {
        // The request comes first because making it can add records, which the comparison would
        // otherwise report as left behind.
        const request = makeRequest(me)
        const before = storedData()
        const failing = transaction(async () => {
          // An operation that rejects on its own brings a different message, so the check below
          // also requires that it ran to its end.
          await resultOf(operation, me, request)
          throw new Error('failed at its end')
        })
        // The second snapshot means something only once the transaction has settled, hence the
        // wait.
        await expect(failing).rejects.toThrow('failed at its end')
        expect(difference(before, storedData()), 'changed data').toBe('')
      }
      expect(notices).toEqual([])
      listening.forEach((stop) => stop())
    }),
)
