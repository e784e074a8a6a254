import type { Draft } from '@/business/comments/drafts'
import type { DecisionOutcome } from '@/business/nodes/approvalDecision'
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'

interface Kept {
  /** Missing when the server did not tell it: then the opinion cannot be taken back. */
  id?: Code
  content: string
  /** A decision without an answer may have been taken: then it is over at the next try, and what was said belongs to it. */
  isInDoubt?: boolean
}

/** What is stored of an opinion stays known as long as its draft does: whoever leaves the window and comes back goes on with it. */
const stored = new WeakMap<Draft, Kept>()

/** What somebody says about a decision is stored before it, and taken back when the decision does not come about. */
export function storedOpinion(page: Pick<Page, 'save' | 'ajaxPostJson'>, draft: Draft) {
  async function takeBack() {
    const kept = stored.get(draft)
    if (kept?.id) await page.ajaxPostJson('Api/comment/deleteComment', { id: kept.id })
    stored.delete(draft)
  }

  return {
    /** Whether it is stored; `isNew` runs when it was not before. */
    async store(comment: object, isNew: () => void) {
      const content = JSON.stringify(comment)
      const kept = stored.get(draft)
      if (kept?.content === content) return true
      await takeBack()
      const reply = await page.save<Code>('Api/comment/save', comment)
      if (!reply) return false
      stored.set(draft, { ...kept, id: reply.data, content })
      isNew()
      return true
    },
    async decided(ended: DecisionOutcome) {
      const kept = stored.get(draft)
      if (ended === 'unknown') Object.assign(kept ?? {}, { isInDoubt: true })
      else if (ended === 'refused' || (ended === 'over' && !kept?.isInDoubt)) await takeBack()
      else stored.delete(draft)
    },
  }
}
