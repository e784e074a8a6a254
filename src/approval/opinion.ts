import type { Ended } from '@/business/nodes/approvalDecision'
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'

/** What somebody says about a decision is stored before it, and taken back when the decision does not come about. */
export function storedOpinion(page: Pick<Page, 'save' | 'ajaxPostJson'>) {
  /** Sent again it is not stored twice. */
  let kept: { id: Code; content: string } | undefined
  /** A decision without an answer may have been taken: then it is over at the next try, and what was said belongs to it. */
  let isInDoubt = false

  async function takeBack() {
    if (kept) await page.ajaxPostJson('Api/comment/deleteComment', { id: kept.id })
    kept = undefined
  }

  return {
    /** Whether it is stored; `stored` runs when it was not before. */
    async store(comment: object, stored: () => void) {
      const content = JSON.stringify(comment)
      if (kept?.content === content) return true
      await takeBack()
      const reply = await page.save<Code>('Api/comment/save', comment)
      if (!reply) return false
      kept = { id: reply.data, content }
      stored()
      return true
    },
    async decided(ended: Ended) {
      if (ended === 'refused' || (ended === 'over' && !isInDoubt)) await takeBack()
      isInDoubt ||= ended === 'unknown' && !!kept
    },
  }
}
