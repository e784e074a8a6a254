import { areaList } from '@vant/area-data'
import type { Region } from '@/shared/regions'
import { grouped } from './table'

/** The regions of a province or city, by the first two or four digits of their keys. */
const cities = grouped(Object.entries(areaList.city_list), ([key]) => key.slice(0, 2))
const districts = grouped(Object.entries(areaList.county_list), ([key]) => key.slice(0, 4))

/** A region's code is its parent's code and four digits for its position in the official list. */
const region = (regionName: string, parentCode: string, place: number, below: (code: string) => Region[]): Region => {
  const regionCode = parentCode + String(place).padStart(4, '0')
  return { regionCode, regionName, subordinates: below(regionCode) }
}

export const provinces = Object.entries(areaList.province_list).map(([province, name], i) =>
  region(name, '', 1001 + i, (provinceCode) =>
    cities(province.slice(0, 2)).map(([city, name], i) =>
      region(name, provinceCode, 1 + i, (cityCode) =>
        districts(city.slice(0, 4)).map(([, name], i) => region(name, cityCode, 1 + i, () => [])),
      ),
    ),
  ),
)

const fullNames = new Map<string, string>()
const below = new Map<string, Region[]>()

function collect(regions: Region[], parents: string) {
  for (const { regionCode, regionName, subordinates } of regions) {
    fullNames.set(regionCode, parents + regionName)
    below.set(regionCode, subordinates ?? [])
    collect(subordinates ?? [], parents + regionName)
  }
}
collect(provinces, '')

/** Returns the full name, such as "广东省深圳市南山区"; empty for an unknown code. */
export const fullRegionName = (code: string) => fullNames.get(code) ?? ''
export const regionsBelow = (code: string) => below.get(code) ?? []
export const districtCodes = [...fullNames.keys()].filter((code) => code.length === 12)
