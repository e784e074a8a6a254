/** Degrees of longitude and latitude. */
export interface Position {
  lon: number
  lat: number
}

const TIMEOUT = 10_000

/** Where the phone is; why not, when it does not say: the person has refused it, or no position could be found. */
export const singleLocation = () =>
  new Promise<Position | 'refused' | 'unknown'>((resolve) => {
    if (!('geolocation' in navigator)) return resolve('unknown')
    // Some browsers never come back to a question that nobody has answered.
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
