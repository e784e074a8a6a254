import { ref, shallowRef } from 'vue'
import type { Page } from '@/kit/page'
import { regionsBelow } from '@/kit/regions'
import { useLoaded } from '../loaded'
import type { Choice } from './choices'

/** Regions chosen level by level: each level lists the regions below the one chosen before. */
export function useRegions(page: Page, levels: number, start: Choice[] = []) {
  const chosen = shallowRef(start)
  /** The index of the level whose regions are listed. */
  const open = ref(0)
  const {
    data: rows,
    loading,
    load,
  } = useLoaded(async () => {
    const regions = await regionsBelow(page, chosen.value[open.value - 1]?.key)
    return regions?.map(({ regionCode, regionName }): Choice => ({ key: regionCode, text: regionName }))
  })

  function show(level: number) {
    open.value = level
    rows.value = undefined
    return load()
  }
  show(0)

  return {
    chosen,
    open,
    rows,
    loading,
    load,
    show,
    /** Chooses a region, which clears the levels below it, and lists the next level. */
    async choose(region: Choice, level = open.value) {
      chosen.value = [...chosen.value.slice(0, level), region]
      if (level + 1 < levels) await show(level + 1)
    },
  }
}
