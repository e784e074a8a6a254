/** What the app may ask the phone for. */
export type Permission = 'camera' | 'photos' | 'microphone' | 'location' | 'storage' | 'notification'

/**
 * Pictures and files come through the browser's own pickers, which ask by themselves, and storage needs no leave:
 * these are always granted.
 */
const asked: Partial<Record<Permission, { name: string; request: () => Promise<boolean> }>> = {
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

export async function hasPermission(permission: Permission): Promise<boolean> {
  const known = asked[permission]
  if (!known) return true
  const status = await navigator.permissions?.query({ name: known.name as PermissionName }).catch(() => undefined)
  return status?.state === 'granted'
}

export const requestPermission = async (permission: Permission): Promise<boolean> =>
  asked[permission]?.request().catch(() => false) ?? true
