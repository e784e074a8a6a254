import { area } from '../store/area'
import { provinces, regionsBelow } from '../store/regions'

const bare = (regions: typeof provinces) => regions.map(({ regionCode, regionName }) => ({ regionCode, regionName }))

/** The app loads the regions at its start, before the user signs in. */
area('region')
  .publicGet('queryAll', () => provinces, { isCached: true })
  .publicGet('queryAllProvince', () => bare(provinces))
  .publicGet(':code/queryCity', ({ input }) => bare(regionsBelow(String(input.code))))
  .publicGet(':code/queryDistrict', ({ input }) => bare(regionsBelow(String(input.code))))
