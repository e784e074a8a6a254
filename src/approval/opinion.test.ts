// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { Draft } from '@/business/comments/drafts'
import type { DecisionOutcome } from '@/business/nodes/approvalDecision'
import type { AjaxErr } from '@/host/network'
import { http } from '@/kit/http'
import type { Page } from '@/kit/page'
import { attachmentName, fileSize, isFile, isPicture } from '@/business/comments/comments'
import { opinionAttachment } from './discuss'
import { storedOpinion } from './opinion'

/** `lost` stands for a removal whose reply does not arrive. */
test.each<[string, (DecisionOutcome | 'lost')[], string[]]>([
  ['stays with a decision that was taken', ['done'], ['同意']],
  ['goes when the server refuses the decision', ['refused'], []],
  ['is removed if another approver has already decided', ['over'], []],
  ['is removed if another approver decides before the next attempt', ['open', 'over'], []],
  ['is stored once for a decision that has to be sent twice', ['open', 'done'], ['同意']],
  ['is stored again for the next decision', ['done', 'done'], ['同意', '同意']],
  ['is removed before the next attempt if that may have failed', ['lost', 'done'], ['同意']],
])('an opinion %s', async (_, ends, left) => {
  // Plays the server's store of comments, by id. It outlives the attempts, so what is left at the
  // end shows the effect of all of them.
  const comments = new Map<number, string>()
  let isLost = false
  vi.spyOn(http, 'json').mockImplementation(async (_, body) => {
    // A lost removal returns before the deletion, so the comment stays in the map.
    if (isLost) return { err: {} as AjaxErr }
    comments.delete((body as { id: number }).id)
    return { ret: { code: 200 } }
  })
  const page = {
    // The new id is the size after adding: 1 in an empty map, then 2. This stays unique only while
    // the newest comment is the one removed.
    save: async (_: string, { text }: { text: string }) => ({
      code: 200,
      data: comments.set(comments.size + 1, text).size,
    }),
    busy: (work: Promise<unknown>) => work,
  } as unknown as Page
  for (const end of ends) {
    // The app is reloaded between the two attempts.
    const opinion = storedOpinion(page, 7, {} as Draft)
    await opinion.store({ text: '同意' }, () => {})
    // Set after storing, so that only the removal that follows the decision fails. For `['lost',
    // 'done']`, comment 1 survives the first round. The second must remove it and store the
    // opinion anew, or two would be left.
    isLost = end === 'lost'
    await opinion.decided(isLost ? 'refused' : (end as DecisionOutcome))
    isLost = false
  }
  // Compares texts and their number, not ids, so a comment that was replaced counts the same as
  // one that was kept.
  expect([...comments.values()]).toEqual(left)
})

test("an opinion's files are stored with name and size, and shown as files and pictures", () => {
  // 12595 / 1024 is about 12.3, hence `12.3Kb`. The name contains brackets and a dot to show that
  // it survives being joined with the size by `%-&`.
  const file = opinionAttachment({ name: '报价(终版).csv', size: 12_595, url: 'fs://1' }, false)
  expect(file).toEqual({
    attachmentType: 1,
    dicKey: 'fs://1',
    dicValue: '报价(终版).csv%-&12.3Kb',
    fileName: '报价(终版).csv',
    ksize: '12.3Kb',
    fieldCode: 'commentAttachment',
  })
  // The helpers that display comments read the result back, so writer and reader must agree on the
  // format.
  expect([isFile(file), isPicture(file), attachmentName(file), fileSize(file)]).toEqual([
    true,
    false,
    '报价(终版).csv',
    '12.3Kb',
  ])
  // Only the second argument marks the upload as a picture here.
  const picture = opinionAttachment({ name: 'a.jpg', size: 1, url: 'fs://2' }, true)
  expect([isFile(picture), isPicture(picture)]).toEqual([false, true])
})
