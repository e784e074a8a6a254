/**
 * The phone's preference store: texts by key, read at once, kept across restarts.
 * A text that the browser refuses to keep (no room left) lasts until the app closes.
 */
const unsaved = new Map<string, string>()

/**
 * Calls back when another tab of this browser has changed a value, until the returned function is called. Without a key, any
 * value may have changed.
 */
export function onChangeInOtherTab(changed: (key: string | null) => void) {
  const hear = ({ key, storageArea }: StorageEvent) => storageArea === localStorage && changed(key)
  addEventListener('storage', hear)
  return () => removeEventListener('storage', hear)
}

export const preferences = {
  get(key: string): string {
    return unsaved.get(key) ?? localStorage.getItem(key) ?? ''
  },
  set(key: string, text: string) {
    try {
      // To write takes long, even what is there already.
      if (localStorage.getItem(key) !== text) localStorage.setItem(key, text)
      unsaved.delete(key)
    } catch {
      unsaved.set(key, text)
    }
  },
  remove(key: string) {
    unsaved.delete(key)
    localStorage.removeItem(key)
  },
}
