import { expect, test } from 'vitest'
import type { Draft } from '@/business/comments/drafts'
import type { Ended } from '@/business/nodes/approvalDecision'
import type { Page } from '@/kit/page'
import { storedOpinion } from './opinion'

test.each<[string, Ended[], string[]]>([
  ['stays with a decision that was taken', ['done'], ['同意']],
  ['goes when the server refuses the decision', ['refused'], []],
  ['goes when somebody else was faster', ['over'], []],
  ['stays when a decision without an answer turns out to have been taken', ['unknown', 'over'], ['同意']],
  ['is stored once for a decision that has to be sent twice', ['unknown', 'done'], ['同意']],
  ['is stored again for the next decision', ['done', 'done'], ['同意', '同意']],
])('what was said %s', async (_, ends, left) => {
  const comments = new Map<number, string>()
  const page = {
    save: async (_: string, { text }: { text: string }) => ({
      code: 200,
      data: comments.set(comments.size + 1, text).size,
    }),
    ajaxPostJson: async (_: string, { id }: { id: number }) => comments.delete(id),
  } as unknown as Page
  const draft = {} as Draft
  for (const end of ends) {
    // The window is left between two tries.
    const opinion = storedOpinion(page, draft)
    await opinion.store({ text: '同意' }, () => {})
    await opinion.decided(end)
  }
  expect([...comments.values()]).toEqual(left)
})
