import { computed, shallowRef } from 'vue'
import { same, type Code } from '@/shared/codes'
import type { Region } from '@/shared/regions'
import type { Page } from './page'
import { api, http } from './http'
import { listOf, succeeded } from './reply'

/** The lengths of region codes. */
const PROVINCE = 4
const DISTRICT = 12

/** The region tree, once loaded. */
export const provinces = shallowRef<Region[]>()

/**
 * Loads the region tree. With "no-cache" the browser asks the server whether its cached tree has changed, with
 * "force-cache" it does not.
 */
export async function loadRegions(cache: 'no-cache' | 'force-cache') {
  const { ret } = await http.get<Region[]>('Api/region/queryAll', {}, cache)
  if (succeeded(ret)) provinces.value = ret!.data ?? []
}

const MINUTE = 60_000

/** Loads the tree for a page that shows an address, and retries until that succeeds. */
async function ensureRegions(cache: 'no-cache' | 'force-cache' = 'force-cache', pause = 2000) {
  if (!provinces.value) await loadRegions(cache)
  if (!provinces.value) setTimeout(ensureRegions, pause, 'no-cache', Math.min(2 * pause, MINUTE))
}

/** Full region names such as "广东省深圳市南山区", by code. Updates when the tree has loaded. */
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

/** Returns the full name of a region. Text that is no code is already a name and is returned unchanged. */
export function getAddressCopy(regionCode?: Code) {
  const code = String(regionCode ?? '')
  if (!Number(code)) return code
  const names = fullNames.value
  return names.get(code) ?? names.get(code.slice(0, 8)) ?? names.get(code.slice(0, 4)) ?? ''
}

const codes = computed(() => new Map(Array.from(fullNames.value, ([code, name]) => [name, code])))

/** Returns a region's code by its full name, ignoring blanks: older records store names instead of codes. */
export const getRegionCode = (fullName: string) => codes.value.get(fullName.replace(/\s/g, ''))

/** The path for the cities of a province, the districts of a city, or all provinces. */
function regionsPath(parentCode: Code = '') {
  if (!parentCode) return 'Api/region/queryAllProvince'
  return String(parentCode).length > PROVINCE
    ? api`Api/region/${parentCode}/queryDistrict`
    : api`Api/region/${parentCode}/queryCity`
}

/** Returns the regions below another, or all provinces, for a picker. Regions without a code are left out. */
export async function regionsBelow(page: Pick<Page, 'ajaxGet'>, parentCode?: Code) {
  const regions = await listOf(page.ajaxGet<Partial<Region>[]>(regionsPath(parentCode)))
  return regions?.flatMap(({ regionCode, regionName = String(regionCode) }) =>
    regionCode ? [{ regionCode, regionName }] : [],
  )
}

/** Asks the server for the full name of a region, down to the most detailed level available. */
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
