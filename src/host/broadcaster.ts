import { onScopeDispose } from 'vue'

/** Tells listeners when something has happened. They are removed with the component that registered them. */
export function broadcaster<T = void>() {
  const listeners = new Set<(news: T) => unknown>()
  return {
    listen(fn: (news: T) => unknown) {
      listeners.add(fn)
      onScopeDispose(() => listeners.delete(fn), true)
    },
    send: (news: T) => listeners.forEach((fn) => fn(news)),
  }
}
