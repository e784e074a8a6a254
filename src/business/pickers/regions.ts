import { ref, shallowRef } from 'vue'
import type { Page } from '@/kit/page'
import { regionsBelow } from '@/kit/regions'
import type { Choice } from './choices'
import { useFound } from '../found'

/** Regions chosen level by level: each level lists the regions below the one chosen before. */
export function useRegions(page: Page, levels: number, start: Choice[] = []) {
  const chosen = shallowRef(start)
  /** The index of the level whose regions are listed. */
  const open = ref(0)
  const { found, ...state } = useFound(
    () => chosen.value[open.value - 1]?.key,
    async (parent) =>
      (await regionsBelow(page, parent))?.map(({ regionCode, regionName }): Choice => ({
        key: regionCode,
        text: regionName,
      })),
  )

  return {
    ...state,
    rows: found,
    chosen,
    open,
    /** Chooses a region, which clears the levels below it, and lists the next level. */
    choose(region: Choice, level = open.value) {
      chosen.value = [...chosen.value.slice(0, level), region]
      open.value = Math.min(level + 1, levels - 1)
    },
  }
}
