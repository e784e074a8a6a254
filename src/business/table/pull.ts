import { ref } from 'vue'

/** The longest distance that the rows follow the finger, and the distance that triggers a reload, in px. */
const FARTHEST = 110
const FAR_ENOUGH = 56

/** Reloads the rows when they are pulled down from the top. Uses passive listeners, so scrolling stays smooth. */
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
