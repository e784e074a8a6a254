import type { Draft } from '@/business/comments/drafts'
import type { DecisionOutcome } from '@/business/nodes/approvalDecision'
import { http } from '@/kit/http'
import type { Page } from '@/kit/page'
import { getPrefs, getUserId, removePrefs, setPrefs } from '@/kit/prefs'
import type { Code } from '@/shared/codes'

interface Stored {
  /** Missing if the reply was lost; then the opinion cannot be removed. */
  id?: Code
  /** Missing if the opinion has to be removed before the next one is stored. */
  comment?: object
}

declare module '@/kit/prefs' {
  interface Prefs {
    /** An opinion without a decision, also if the window is closed or the app is reloaded in between. */
    [opinion: `opinion ${string}`]: Stored
  }
}

/**
 * Stores the opinion on a node of an approval before the decision, and removes it if the server refuses the decision.
 */
export function storedOpinion(page: Pick<Page, 'save' | 'busy' | 'errorCallback'>, nodeId: Code, draft: Draft) {
  const key = `opinion ${getUserId()} ${nodeId}` as const
  const stored = () => getPrefs(key) || {}

  /** Returns the error if the opinion may still be there. */
  async function takeBack() {
    const { id } = stored()
    if (!id) return
    const { err } = await page.busy(http.json('Api/comment/deleteComment', { id }))
    if (err) setPrefs(key, { id })
    else removePrefs(key)
    return err
  }

  return {
    /** Stores the opinion unless that has been done. `isNew` runs after it has been stored for the first time. */
    async store(comment: object, isNew: () => unknown) {
      if (JSON.stringify(stored().comment) === JSON.stringify(comment)) return true
      const err = await takeBack()
      if (err) page.errorCallback('', err)
      const reply = !err && (await page.save<Code>('Api/comment/save', comment, { unanswered: draft.unanswered }))
      if (!reply) return false
      setPrefs(key, { id: reply.data, comment })
      await isNew()
      return true
    },
    /** Otherwise the next attempt needs it. */
    async decided(ended: DecisionOutcome) {
      if (ended === 'refused' || ended === 'over') await takeBack()
      if (ended === 'done') removePrefs(key)
    },
  }
}
