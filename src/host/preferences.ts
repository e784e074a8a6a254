/**
 * The preference store: synchronous, and persistent across restarts. If the browser cannot store a value, because
 * storage is full, it is kept until the app closes.
 */
const unsaved = new Map<string, string>()

/**
 * Calls `changed` when another tab of this browser has changed a value, until the returned function is called. Without
 * a key, any value may have changed.
 */
export function onChangeInOtherTab(changed: (key: string | null) => void) {
  const listener = ({ key, storageArea }: StorageEvent) => storageArea === localStorage && changed(key)
  addEventListener('storage', listener)
  return () => removeEventListener('storage', listener)
}

export const preferences = {
  /** The keys of all values that outlast the app. */
  keys: () => Object.keys(localStorage),
  get(key: string): string {
    return unsaved.get(key) ?? localStorage.getItem(key) ?? ''
  },
  set(key: string, text: string) {
    try {
      // Writing is slow, even if the value is unchanged.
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
