/** Approvals and their decisions. */
import type { Page } from '@playwright/test'
import { APPROVAL_LIST, APPROVAL_STATE, FLOW_NODE, type ApprovalList } from '@/shared/approvals'
import { approvals, currentNode, type Approval } from '../../server/data/approval'
import { mustDecide } from '../../server/data/approvalFlow'
import { comments } from '../../server/store/comments'
import type { World } from '../../server/store/world'
import { choose, expect, field, openWin, sample, window } from '../app.ts'
import { ADMIN, countOf, type Changes } from './change.ts'

/** Returns the approvals of a kind that wait for the user. */
const waitingApprovals = (world: World, name: string) =>
  world
    .table(approvals)
    .all()
    .filter((approval) => approval.approvalName === name && mustDecide(currentNode(approval), ADMIN))

/** Returns an approval that the user has launched and may revoke. */
const myLaunch = (world: World) =>
  sample(world, approvals, ({ createUser, status }) => createUser === ADMIN && status === APPROVAL_STATE.ongoing)

/**
 * Opens the approval as one that waits for the user, unless another list type is given.
 */
const openApproval = (page: Page, { id }: Approval, type: ApprovalList = APPROVAL_LIST.waiting) =>
  openWin(page, 'approval_detail_win', { id: String(id), pageTitle: '', type })

/** Taps 同意 and returns the tap that confirms it. */
async function agreeTo(page: Page, approval: Approval) {
  // The first tap belongs to the preparation. Only the confirmation is returned, so it can be
  // repeated in the dialog that stays open after a failure.
  await openApproval(page, approval)
  await page.getByRole('button', { name: '同意' }).click()
  return () => page.getByRole('button', { name: '确认同意' }).click()
}

/** Returns a function that enters a text into an approval, writes the same as an opinion, and agrees. */
async function agreeing(page: Page, world: World) {
  const approval = sample(
    world,
    approvals,
    ({ approvalName, status }) => approvalName === '需求立项评审' && status === APPROVAL_STATE.ongoing,
  )
  // Puts the user in charge of the current step by changing the stored record. This must precede
  // the copy below, or restoring that copy would undo it.
  currentNode(approval)!.users[0].userId = ADMIN
  // A deep copy, because a decision may change the nodes in place and would then change the saved
  // state too.
  const { status, nodes } = structuredClone(approval)
  const form = window(page, 'approval_detail_win')
  return async (text: string) => {
    const confirm = page.getByRole('button', { name: '确认同意' })
    // A visible confirmation means that the last attempt has not finished on the page, so only the
    // dialog is left. Otherwise the decision went through, and the approval gets its earlier state
    // back so that it can be decided again.
    if (await confirm.isVisible()) await page.goBack()
    // After a decision, the approval waits for the user again.
    else Object.assign(approval, structuredClone({ status, nodes }))
    await openApproval(page, approval)
    // The blanks around the text must not be stored. For " 交期可以满足 ", the comparison expects
    // 交期可以满足, and a leading blank would already fail the startsWith filter below.
    await field(form, '技术评估').getByRole('textbox').fill(` ${text} `)
    await form.getByRole('button', { name: '同意' }).click()
    await page.getByRole('textbox', { name: '确认同意' }).fill(text)
    await confirm.click()
  }
}

export default {
  newRecords: {
    'an approval': {
      operation: 'Api/approval/saveApproval',
      // Fills in the fields before sending: any demand, and the priority 紧急. The returned tap can
      // be repeated while the form stays open.
      async prepare(page) {
        await openWin(page, 'approval_add_win', { data: { id: 10023, approvalName: '需求立项评审' } })
        const form = window(page, 'approval_add_win')
        await choose(field(form, '需求').getByRole('button').first())
        await choose(field(form, '优先级').getByRole('button').first(), '紧急')
        return () => form.getByRole('button', { name: '提交' }).click()
      },
      count: countOf(approvals),
    },
  },
  edits: {
    'what an approver fills in': {
      operation: 'Api/approval/updateApproval',
      prepare: agreeing,
      values: ['交期可以满足', '交期无法满足'],
      // Collects the matching answers of all approvals. One match gives the text itself, while two
      // would be joined with a comma and equal neither value.
      stored: (world) =>
        world
          .table(approvals)
          .all()
          .flatMap(({ answers }) => answers.map(({ value }) => value))
          .filter((value) => value.startsWith('交期'))
          .join(),
    },
    'the opinion on a decision': {
      operation: 'Api/comment/save',
      prepare: agreeing,
      values: ['交期可以满足', '交期无法满足'],
      // Reads the newest comment. It is also called before the first save, so the table must
      // already contain a comment.
      stored: (world) => world.table(comments).all().at(-1)!.commentContent,
    },
  },
  finals: {
    'marking approvals as read': {
      operation: 'Api/approval/updateUserByIsRead',
      async prepare(page) {
        await openWin(page, 'approval_list_win', { type: APPROVAL_LIST.copied })
        await expect(page.locator('.approval').first()).toBeVisible()
        return () => page.getByRole('button', { name: '全部标记为已读' }).click()
      },
      // Looks only at the user's own entries in nodes of the type copied, where '0' stands for
      // read. Entries of other users do not matter.
      isDone: (world) =>
        world
          .table(approvals)
          .all()
          .flatMap(({ nodes }) =>
            nodes.filter(({ step }) => step.type === FLOW_NODE.copied).flatMap(({ users }) => users),
          )
          .every(({ userId, isRead }) => userId !== ADMIN || isRead === '0'),
      showsEnd: (page) => expect(page.getByLabel('未读')).toHaveCount(0),
    },
    'agreeing to an approval': {
      operation: 'Api/approval/flowAgree',
      // Takes the first waiting approval of this kind, while isDone demands that none is left. The
      // data must therefore contain exactly one: with two, agreeing to the first would leave
      // isDone false.
      prepare: (page, world) => agreeTo(page, waitingApprovals(world, '出差申请')[0]),
      isDone: (world) => !waitingApprovals(world, '出差申请').length,
      // The dialog is still open after the lost reply. Confirming again must tell the user that
      // the approval has been dealt with, and close its window.
      async showsEnd(page) {
        await page.getByRole('button', { name: '确认同意' }).click()
        await expect(page.getByText('该审批已被处理')).toBeVisible()
        await expect(window(page, 'approval_detail_win')).toHaveCount(0)
      },
    },
    'handing an approval on': {
      operation: 'Api/approval/approvalOperation',
      // The returned step contains the whole path from 转交 to 提交, since it runs again from the
      // approval's page after a failure.
      async prepare(page, world) {
        await openApproval(page, waitingApprovals(world, '出差申请')[0])
        return async () => {
          await page.getByRole('button', { name: '转交' }).click()
          await page.locator('.choice').first().click()
          await page.getByRole('button', { name: '提交' }).click()
        }
      },
      // Once handed on, the approval no longer waits for this user, so it drops out of the list
      // even though it is still undecided.
      isDone: (world) => !waitingApprovals(world, '出差申请').length,
      showsEnd: (page) => expect(page.getByRole('button', { name: '转交' })).toHaveCount(0),
    },
    'revoking an approval': {
      operation: 'Api/approval/approvalOperation',
      // Opened with the type for launched approvals, as the user revokes an approval of their own.
      async prepare(page, world) {
        await openApproval(page, myLaunch(world), APPROVAL_LIST.launched)
        return async () => {
          await page.getByRole('button', { name: '撤销审批' }).click()
          await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
        }
      },
      // Done when no ongoing approval of the user is found, so here too the data must contain just
      // one.
      isDone: (world) => !myLaunch(world),
      showsEnd: (page) => expect(page.getByText('审批撤销')).toBeVisible(),
    },
  },
} satisfies Changes
