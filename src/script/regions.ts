import { fromPrefs, same } from './prefs'
import { api, ask, succeeded } from './requests'

/** A province, a city or a district. */
export interface Region {
  /** 4 digits for a province; each level below adds 4 to its parent's. */
  regionCode: string
  regionName: string
  subordinates?: Region[] | null
}

/** Every region's full name, "广东省深圳市南山区", by its code. */
const fullNames = fromPrefs('addressQueryAll', (provinces: Region[] | false) => {
  const names = new Map<string, string>()
  const collect = (regions: Region[], parents: string) => {
    for (const { regionCode, regionName, subordinates } of regions) {
      names.set(String(regionCode), parents + regionName)
      collect(subordinates ?? [], parents + regionName)
    }
  }
  collect(provinces || [], '')
  return names
})

/** The full name of a region, as far as it is known. What is no code is a name already and comes back as it is. */
export function getAddressCopy(regionCode?: string | number | null) {
  const code = String(regionCode ?? '')
  if (!Number(code)) return code
  const names = fullNames()
  return names.get(code) ?? names.get(code.slice(0, 8)) ?? names.get(code.slice(0, 4)) ?? ''
}

const codes = fromPrefs('addressQueryAll', () => new Map(Array.from(fullNames(), ([code, name]) => [name, code])))

/** The code of a region by its full name, with or without blanks: older records hold names in place of codes. */
export const getRegionCode = (fullName: string) => codes().get(fullName.replace(/\s/g, ''))

/** Where the server lists the regions of each level, by the length of their codes. */
const levels = [
  { length: 4, path: () => 'Api/region/queryAllProvince' },
  { length: 8, path: (code: string) => api`Api/region/${code.slice(0, 4)}/queryCity` },
  { length: 12, path: (code: string) => api`Api/region/${code.slice(0, 8)}/queryDistrict` },
]

/** The full name of a region as the server knows it now, down to the level that could be had. */
export async function conversion_address(regionCode?: string | number | null) {
  const code = String(regionCode ?? '')
  let names = ''
  for (const { length, path } of levels) {
    if (code.length < length) break
    const { ret } = await ask.get<Region[] | null>(path(code))
    if (!succeeded(ret)) break
    names += ret!.data?.find((region) => same(region.regionCode, code.slice(0, length)))?.regionName ?? ''
  }
  return names
}
