import { computed, type Ref } from 'vue'
import type { Page } from '@/kit/page'
import { same, type Code } from '@/shared/codes'
import type { BusinessCode } from '@/shared/modules'
import { followPaths } from '@/shared/modulePaths'

export interface Followable {
  isFollow?: Code
}

/**
 * The follow state of the record that a page shows; `record` is undefined until it has loaded. Other windows and lists
 * are updated on a change.
 */
export function useFollow(page: Page, code: BusinessCode, id: Code, record: Ref<Followable | undefined>) {
  const isFollowed = computed(() => same(record.value?.isFollow, 1))
  page.listen('demandFollowUpdateEvent', (changed) => {
    if (record.value && same(changed.id, id) && same(changed.businessCode, code))
      record.value = { ...record.value, isFollow: changed.isFollow }
  })

  return {
    isFollowed,
    /** Follows or unfollows the record. Returns the new state, or `undefined` on failure; the user has been notified. */
    async toggle() {
      const { followIdKey, follow, unfollow } = followPaths(code)
      const isFollow = !isFollowed.value
      const options = { unnamed: true }
      const reply = await page.saving(
        !isFollow && unfollow.endsWith('=')
          ? page.ajaxGet(unfollow + encodeURIComponent(id), {}, options)
          : page.ajaxPostForm(isFollow ? follow : unfollow, { [followIdKey]: id }, options),
      )
      if (!reply) return
      page.sendEvent('demandFollowUpdateEvent', { id, isFollow: Number(isFollow), businessCode: String(code) })
      return isFollow
    },
  }
}
