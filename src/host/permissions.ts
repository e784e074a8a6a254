import { preferences } from './preferences'

/** What the app may ask the phone for. */
export type Permission = 'camera' | 'photos' | 'microphone' | 'location' | 'storage' | 'notification'

/**
 * Pictures and files come through the browser's own pickers, which ask by themselves, and storage needs no leave:
 * these are always granted.
 */
const prompts: Partial<Record<Permission, { name: string; request: () => Promise<boolean> }>> = {
  microphone: {
    name: 'microphone',
    request: async () => {
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
      stream.getTracks().forEach((track) => track.stop())
      return true
    },
  },
  location: {
    name: 'geolocation',
    // Anything but a refusal counts: a phone that finds no position just now may still look for one.
    request: () =>
      new Promise((resolve) =>
        navigator.geolocation.getCurrentPosition(
          () => resolve(true),
          (error) => resolve(error.code !== error.PERMISSION_DENIED),
          { timeout: 10_000 },
        ),
      ),
  },
  notification: {
    name: 'notifications',
    request: async () => 'Notification' in window && (await Notification.requestPermission()) === 'granted',
  },
}

/** What became of a permission: nobody may have been asked yet. */
type PermissionState = 'granted' | 'refused' | 'unasked'
const preferenceKey = (permission: Permission) => `permission-${permission}`

/** Some browsers do not tell, or forget the answer at each start: then the last answer counts. */
export async function permissionState(permission: Permission): Promise<PermissionState> {
  const known = prompts[permission]
  if (!known) return 'granted'
  const status = await navigator.permissions?.query({ name: known.name as PermissionName }).catch(() => undefined)
  if (status?.state === 'granted') return 'granted'
  if (status?.state === 'denied') return 'refused'
  return (preferences.get(preferenceKey(permission)) as PermissionState) || 'unasked'
}

export const hasPermission = async (permission: Permission) => (await permissionState(permission)) === 'granted'

export async function requestPermission(permission: Permission): Promise<boolean> {
  const known = prompts[permission]
  if (!known) return true
  const isGranted = await known.request().catch(() => false)
  preferences.set(preferenceKey(permission), isGranted ? 'granted' : 'refused')
  return isGranted
}
