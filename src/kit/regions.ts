import { computed, shallowRef } from 'vue'
import { same, type Code } from '@/shared/codes'
import type { Region } from '@/shared/regions'
import type { Page } from './page'
import { api, http, listOf, succeeded, type Options } from './requests'

/** How long the codes are. */
const PROVINCE = 4
const DISTRICT = 12

/** The whole tree, as soon as it is there. */
export const provinces = shallowRef<Region[]>()

/** The browser keeps the tree: "no-cache" asks the server only whether it has changed, "force-cache" nothing at all. */
export async function loadRegions(cache: 'no-cache' | 'force-cache') {
  const { ret } = await http.get<Region[]>('Api/region/queryAll', {}, cache)
  if (succeeded(ret)) provinces.value = ret!.data ?? []
}

const MINUTE = 60_000

/** Loads the tree for what shows an address now, and tries again until it has arrived. */
async function ensureRegions(cache: 'no-cache' | 'force-cache' = 'force-cache', pause = 2000) {
  if (!provinces.value) await loadRegions(cache)
  if (!provinces.value) setTimeout(ensureRegions, pause, 'no-cache', Math.min(2 * pause, MINUTE))
}

/** Every region's full name, "广东省深圳市南山区", by its code. What shows one follows when the tree arrives. */
const fullNames = computed(() => {
  if (!provinces.value) ensureRegions()
  const names = new Map<string, string>()
  const collect = (regions: Region[], parents: string) => {
    for (const { regionCode, regionName = '', subordinates } of regions) {
      names.set(String(regionCode), parents + regionName)
      collect(subordinates ?? [], parents + regionName)
    }
  }
  collect(provinces.value ?? [], '')
  return names
})

/** The full name of a region, as far as it is known. What is no code is a name already and comes back as it is. */
export function getAddressCopy(regionCode?: Code) {
  const code = String(regionCode ?? '')
  if (!Number(code)) return code
  const names = fullNames.value
  return names.get(code) ?? names.get(code.slice(0, 8)) ?? names.get(code.slice(0, 4)) ?? ''
}

const codes = computed(() => new Map(Array.from(fullNames.value, ([code, name]) => [name, code])))

/** The code of a region by its full name, with or without blanks: older records hold names in place of codes. */
export const getRegionCode = (fullName: string) => codes.value.get(fullName.replace(/\s/g, ''))

/** Where the server lists the cities of a province, the districts of a city, or all provinces. */
function regionsPath(parentCode: Code = '') {
  if (!parentCode) return 'Api/region/queryAllProvince'
  return String(parentCode).length > PROVINCE
    ? api`Api/region/${parentCode}/queryDistrict`
    : api`Api/region/${parentCode}/queryCity`
}

/** Returns the regions below another, or all provinces, to choose from. One without a code cannot be chosen. */
export async function regionsBelow(page: Pick<Page, 'ajaxGet'>, parentCode?: Code, options?: Options) {
  const regions = await listOf(page.ajaxGet<Partial<Region>[]>(regionsPath(parentCode), {}, options))
  return regions?.flatMap(({ regionCode, regionName = String(regionCode) }) =>
    regionCode ? [{ regionCode, regionName }] : [],
  )
}

/** The full name of a region as the server knows it now, down to the level that could be had. */
export async function conversion_address(regionCode?: Code) {
  const code = String(regionCode ?? '')
  let names = ''
  for (let length = PROVINCE; length <= Math.min(code.length, DISTRICT); length += PROVINCE) {
    const { ret } = await http.get<Region[]>(regionsPath(code.slice(0, length - PROVINCE)))
    if (!succeeded(ret)) break
    names += ret!.data?.find((region) => same(region.regionCode, code.slice(0, length)))?.regionName ?? ''
  }
  return names
}
