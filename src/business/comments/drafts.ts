import { effectScope, ref, watch } from 'vue'
import type { BizAttachment } from '@/shared/attachments'
import { getPrefs, getUserId, removePrefs, setPrefs } from '@/kit/prefs'
import type { Unanswered } from '@/kit/unanswered'
import type { AtUser } from './comments'

/** The stored part of an unsent comment. */
interface StoredComment {
  text: string
  attachments: BizAttachment[]
  mentioned: AtUser[]
  /** Whether it has been sent, but the reply was lost. */
  isUnanswered?: Unanswered
}
declare module '@/kit/prefs' {
  interface Prefs {
    [comment: `comment ${string}`]: StoredComment
  }
}

function begin(key: `comment ${string}`) {
  const { text = '', attachments = [], mentioned = [], isUnanswered = false } = getPrefs(key) || {}
  const draft = { text: ref(text), attachments: ref(attachments), mentioned, unanswered: ref(isUnanswered) }
  // Drafts outlive the page that created them, because several pages may show the same one.
  effectScope(true).run(() =>
    watch(
      [draft.text, draft.attachments, draft.unanswered],
      ([text, attachments, isUnanswered], [, , wasUnanswered]) => {
        if (text || attachments.length)
          return setPrefs(key, { text, attachments, mentioned: draft.mentioned, isUnanswered })
        // What is written next is another comment. Opinions may be sent without a text.
        if (wasUnanswered) draft.unanswered.value = false
        removePrefs(key)
      },
      { deep: true },
    ),
  )
  return draft
}
export type Draft = ReturnType<typeof begin>

const drafts = new Map<string, Draft>()

/**
 * Returns the unsent comment on a record or item, with its attachments. It is shared by all pages, survives a reload,
 * and stays until it is sent. `about` identifies the record by the keys that the server uses.
 */
export function draftOf(about: object) {
  const key = `comment ${[getUserId(), ...Object.values(about)].join(' ')}` as const
  const draft = drafts.get(key) ?? begin(key)
  drafts.set(key, draft)
  return draft
}
