/** Longitude and latitude in degrees. */
export interface Position {
  lon: number
  lat: number
}

const TIMEOUT = 10_000

/** Returns the phone's position, or why there is none: the user has refused permission, or the position is unknown. */
export const singleLocation = () =>
  new Promise<Position | 'refused' | 'unknown'>((resolve) => {
    if (!('geolocation' in navigator)) return resolve('unknown')
    // Some browsers never call back if the user ignores the permission prompt.
    const end = setTimeout(() => resolve('unknown'), 3 * TIMEOUT)
    const finish = (found: Position | 'refused' | 'unknown') => {
      clearTimeout(end)
      resolve(found)
    }
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => finish({ lon: coords.longitude, lat: coords.latitude }),
      ({ code, PERMISSION_DENIED }) => finish(code === PERMISSION_DENIED ? 'refused' : 'unknown'),
      { timeout: TIMEOUT },
    )
  })
