import { onScopeDispose } from 'vue'

/** Tells listeners when something has happened. They are removed with the component that registered them. */
export function broadcaster() {
  const listeners = new Set<() => unknown>()
  return {
    listen(fn: () => unknown) {
      listeners.add(fn)
      onScopeDispose(() => listeners.delete(fn), true)
    },
    send: () => listeners.forEach((fn) => fn()),
  }
}
