import { onScopeDispose } from 'vue'

/** Something that happens again and again. Listeners are removed with the component that registered them. */
export function signal() {
  const listeners = new Set<() => unknown>()
  return {
    listen(fn: () => unknown) {
      listeners.add(fn)
      onScopeDispose(() => listeners.delete(fn), true)
    },
    send: () => listeners.forEach((fn) => fn()),
  }
}
