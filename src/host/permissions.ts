import { preferences } from './preferences'

/** The device permissions that the app may request. */
export type Permission = 'camera' | 'photos' | 'microphone' | 'location' | 'storage' | 'notification'

/**
 * The permissions that need a request. Pictures and files use the browser's own pickers, and storage needs no
 * permission, so these are always granted.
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
    // Only a denial counts as refused: a phone without a position now may find one later.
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

/** "unasked": the user has not been asked yet. */
type PermissionState = 'granted' | 'refused' | 'unasked'
const preferenceKey = (permission: Permission) => `permission-${permission}`

/**
 * Returns the state of a permission. Some browsers do not provide it or forget it at each start; then the last result
 * is used.
 */
export async function permissionState(permission: Permission): Promise<PermissionState> {
  const prompt = prompts[permission]
  if (!prompt) return 'granted'
  const status = await navigator.permissions?.query({ name: prompt.name as PermissionName }).catch(() => undefined)
  if (status?.state === 'granted') return 'granted'
  if (status?.state === 'denied') return 'refused'
  return (preferences.get(preferenceKey(permission)) as PermissionState) || 'unasked'
}

export const hasPermission = async (permission: Permission) => (await permissionState(permission)) === 'granted'

export async function requestPermission(permission: Permission): Promise<boolean> {
  const prompt = prompts[permission]
  if (!prompt) return true
  const isGranted = await prompt.request().catch(() => false)
  preferences.set(preferenceKey(permission), isGranted ? 'granted' : 'refused')
  return isGranted
}
