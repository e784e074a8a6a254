import { ref } from 'vue'

/** How far the table follows a finger, and from where on letting go fetches the rows anew. */
const FARTHEST = 110
const FAR_ENOUGH = 56

/**
 * Rows that stand at their top follow a finger that pulls them down, and are fetched anew when they are let go far
 * enough. The browser never waits for this, so it scrolls as ever.
 */
export function usePull(isAtTop: () => boolean, refresh: () => Promise<unknown>) {
  const distance = ref(0)
  const refreshing = ref(false)
  let from: { x: number; y: number } | undefined

  return {
    distance,
    refreshing,
    start({ touches }: TouchEvent) {
      from =
        touches.length === 1 && !refreshing.value && isAtTop()
          ? { x: touches[0].clientX, y: touches[0].clientY }
          : undefined
    },
    move({ touches }: TouchEvent) {
      if (!from) return
      const down = touches[0].clientY - from.y
      const aside = Math.abs(touches[0].clientX - from.x)
      if (distance.value || (down > 3 && aside <= 10))
        distance.value = FARTHEST * (1 - Math.exp(-Math.max(0, down) / 180))
      else if (down < -3 || aside > 10) from = undefined
    },
    async end() {
      from = undefined
      if (distance.value < FAR_ENOUGH) {
        distance.value = 0
        return
      }
      distance.value = FAR_ENOUGH
      refreshing.value = true
      await refresh().finally(() => {
        refreshing.value = false
        distance.value = 0
      })
    },
  }
}
