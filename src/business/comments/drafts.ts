import { ref } from 'vue'
import type { BizAttachment } from '@/shared/attachments'
import { getUserId } from '@/kit/prefs'
import type { AtUser } from './comments'

const begin = () => ({ text: ref(''), attachments: ref<BizAttachment[]>([]), mentioned: [] as AtUser[] })
export type Draft = ReturnType<typeof begin>

const drafts = new Map<string, Draft>()

/**
 * The comment that somebody has begun on something: it stays with that thing until it is sent or the app ends, whichever
 * page it is written on. `about` names the thing as the server knows it.
 */
export function draftOf(about: object) {
  const key = [getUserId(), ...Object.values(about)].join(' ')
  const draft = drafts.get(key) ?? begin()
  drafts.set(key, draft)
  return draft
}
