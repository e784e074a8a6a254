import type { Draft } from '@/business/comments/drafts'
import type { DecisionOutcome } from '@/business/nodes/approvalDecision'
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'

interface Kept {
  /** Missing if the server did not return it; then the opinion cannot be removed. */
  id?: Code
  content: string
  /**
   * A decision got no reply and may have been saved. If the next attempt finds the approval decided, the opinion
   * belongs to that decision.
   */
  isInDoubt?: boolean
}

/** Remembers stored opinions as long as their draft exists, also when the window is closed and opened again. */
const stored = new WeakMap<Draft, Kept>()

/** Stores an opinion before the decision, and removes it if the decision fails. */
export function storedOpinion(page: Pick<Page, 'save' | 'ajaxPostJson'>, draft: Draft) {
  async function takeBack() {
    const kept = stored.get(draft)
    if (kept?.id) await page.ajaxPostJson('Api/comment/deleteComment', { id: kept.id })
    stored.delete(draft)
  }

  return {
    /** Stores the opinion unless that has been done. `isNew` runs after it has been stored for the first time. */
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
