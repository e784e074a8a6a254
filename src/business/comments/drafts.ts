import { effectScope, ref, watch } from 'vue'
import type { BizAttachment } from '@/shared/attachments'
import { getPrefs, getUserId, removePrefs, setPrefs } from '@/kit/prefs'
import type { AtUser } from './comments'

/** What is kept on the phone of an unsent comment. */
interface StoredComment {
  text: string
  attachments: BizAttachment[]
  mentioned: AtUser[]
}
declare module '@/kit/prefs' {
  interface Prefs {
    [comment: `comment ${string}`]: StoredComment
  }
}

function begin(key: `comment ${string}`) {
  const { text = '', attachments = [], mentioned = [] } = getPrefs(key) || {}
  const draft = { text: ref(text), attachments: ref(attachments), mentioned }
  // It belongs to no page: several may show it, one after the other.
  effectScope(true).run(() =>
    watch(
      [draft.text, draft.attachments],
      ([text, attachments]) =>
        text || attachments.length
          ? setPrefs(key, { text, attachments, mentioned: draft.mentioned })
          : removePrefs(key),
      { deep: true },
    ),
  )
  return draft
}
export type Draft = ReturnType<typeof begin>

const drafts = new Map<string, Draft>()

/**
 * The unsent comment on something, with its attachments: it survives a reload and stays until it is sent, whichever page it is
 * written on. `about` names the thing as the server knows it.
 */
export function draftOf(about: object) {
  const key = `comment ${[getUserId(), ...Object.values(about)].join(' ')}` as const
  const draft = drafts.get(key) ?? begin(key)
  drafts.set(key, draft)
  return draft
}
