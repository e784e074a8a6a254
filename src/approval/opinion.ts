import type { Draft } from '@/business/comments/drafts'
import type { DecisionOutcome } from '@/business/nodes/approvalDecision'
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'

interface Kept {
  /** Missing if the server did not return it; then the opinion cannot be removed. */
  id?: Code
  comment: object
}

/** Remembers stored opinions as long as their draft exists, also when the window is closed and opened again. */
const stored = new WeakMap<Draft, Kept>()

/** Stores an opinion before the decision, and removes it if the decision fails. */
export function storedOpinion(page: Pick<Page, 'save' | 'ajaxPostJson'>, draft: Draft) {
  async function takeBack() {
    const kept = stored.get(draft)
    if (kept?.id) await page.ajaxPostJson('Api/comment/deleteComment', { id: kept.id }, { busy: true })
    stored.delete(draft)
  }

  return {
    /** Stores the opinion unless that has been done. `isNew` runs after it has been stored for the first time. */
    async store(comment: object, isNew: () => void) {
      if (JSON.stringify(stored.get(draft)?.comment) === JSON.stringify(comment)) return true
      await takeBack()
      const reply = await page.save<Code>('Api/comment/save', comment)
      if (!reply) return false
      stored.set(draft, { id: reply.data, comment })
      isNew()
      return true
    },
    async decided(ended: DecisionOutcome) {
      if (ended === 'refused' || ended === 'over') await takeBack()
      // Otherwise the next attempt needs it.
      else if (ended === 'done') stored.delete(draft)
    },
  }
}
