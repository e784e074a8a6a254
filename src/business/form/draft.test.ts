// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { nextTick, ref } from 'vue'
import { setPrefs } from '@/kit/prefs'
import { useDraft } from './draft'

// The watcher in `useDraft` runs after the change, hence `nextTick` before the draft is read. The
// key contains the user's id at the time of `open()`, so user 102 looks under another key than
// 101.
test('a draft is restored for its user only', async () => {
  const open = () => {
    const values = ref({})
    const page = { onEnd: () => () => true, unanswered: ref(false) }
    return { values, ...useDraft(page, 'bugs', { saved: ref({}), values, attempts: ref([]), isKept: ref(true) }) }
  }
  setPrefs('userId', 101)
  const { values } = open()
  values.value = { bugTitle: '低温启动失败' }
  await nextTick()
  expect(open().restored({})?.values).toEqual({ bugTitle: '低温启动失败' })
  setPrefs('userId', 102)
  expect(open().restored({})).toBeUndefined()
})
