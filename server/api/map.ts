/*
 * Returns the address at a longitude and latitude; values out of range or NaN are refused.
 */
import { addressAt } from '../data/places'
import { area } from '../store/area'
import { refuse } from '../store/outcome'

/** Replaces a map service. */
area('map').publicGet('address', ({ input }) => {
  const [lon, lat] = [Number(input.lon), Number(input.lat)]
  return Math.abs(lon) <= 180 && Math.abs(lat) <= 90 ? addressAt(lon, lat) : refuse('位置有误')
})
