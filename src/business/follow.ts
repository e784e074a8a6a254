import { ref, watch } from 'vue'
import type { Page } from '@/kit/page'
import { http, succeeded } from '@/kit/http'
import { same, type Code } from '@/shared/codes'
import { type BusinessCode } from '@/shared/modules'
import { followPaths } from '@/shared/modulePaths'

/**
 * The follow state of a record. `known` returns the state that the page has loaded. Other windows and lists are updated
 * on a change.
 */
export function useFollow(page: Page, code: BusinessCode, id: Code, known: () => unknown) {
  const isFollowed = ref(false)
  watch(
    // A reload may return the state from before this user's changes, so it counts even if its value is the same.
    () => [known()],
    ([isFollow]) => {
      isFollowed.value = same(isFollow, 1)
    },
    { immediate: true },
  )
  page.listen('demandFollowUpdateEvent', (changed) => {
    if (same(changed.id, id) && same(changed.businessCode, code)) isFollowed.value = same(changed.isFollow, 1)
  })

  return {
    isFollowed,
    /** Follows or unfollows the record. Returns the server's reply. */
    async toggle() {
      const { followIdKey, follow, unfollow } = followPaths(code)
      const isFollow = isFollowed.value ? 0 : 1
      const outcome = await page.busy(
        !isFollow && unfollow.endsWith('=')
          ? http.get(unfollow + encodeURIComponent(id))
          : http.form(isFollow ? follow : unfollow, { [followIdKey]: id }),
      )
      if (succeeded(outcome.ret)) {
        isFollowed.value = !!isFollow
        page.sendEvent('demandFollowUpdateEvent', { id, isFollow, businessCode: String(code) })
      }
      return outcome
    },
  }
}
