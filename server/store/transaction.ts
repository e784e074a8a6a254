/**
 * An operation changes the stored data completely or not at all: if it refuses the request or fails, its changes are
 * undone.
 *
 * Call `edit` on a stored object before writing to it: `edit(visit).leaveTime = world.now()`. It covers the object's own
 * properties, so a list within a record is replaced, not extended. Tables and stored maps undo their changes themselves.
 * A test lets every operation fail and compares the data.
 */
import { AsyncLocalStorage } from 'node:async_hooks'

interface Transaction {
  undo: (() => void)[]
  /** What cannot be undone, such as sending a notice. */
  effects: (() => void)[]
}

const running = new AsyncLocalStorage<Transaction>()

/**
 * Runs an operation. It may wait, but only before its first change, since other operations run meanwhile. Within another
 * operation, it becomes a part of that one.
 */
export function transaction<T>(work: () => T | Promise<T>): Promise<T> {
  const outer = running.getStore()
  const { undo, effects }: Transaction = { undo: [], effects: [] }
  return running.run({ undo, effects }, async () => {
    let result
    try {
      result = await work()
    } catch (error) {
      undo.reverse().forEach((each) => each())
      throw error
    }
    outer?.undo.push(...undo)
    if (outer) outer.effects.push(...effects)
    else effects.forEach((each) => each())
    return result
  })
}

/** Whether the running operation has changed anything so far. */
export const hasChanges = () => !!running.getStore()?.undo.length

export const onRollback = (undo: () => void) => void running.getStore()?.undo.push(undo)

/** Runs a function once the operation has succeeded; outside an operation, immediately. */
export function onSuccess(effect: () => void) {
  const operation = running.getStore()
  if (operation) operation.effects.push(effect)
  else effect()
}

/** Returns a stored object for changes to its properties. */
export function edit<T extends object>(stored: T): T {
  const before = { ...stored }
  onRollback(() => {
    for (const key of Object.keys(stored)) if (!(key in before)) delete stored[key as keyof T]
    Object.assign(stored, before)
  })
  return stored
}

/** A map whose changes are undone if the operation fails. */
export class StoredMap<K, V> extends Map<K, V> {
  override set(key: K, value: V) {
    this.keep(key)
    return super.set(key, value)
  }

  override delete(key: K) {
    this.keep(key)
    return super.delete(key)
  }

  private keep(key: K) {
    const [isKnown, value] = [this.has(key), this.get(key)]
    onRollback(() => (isKnown ? super.set(key, value!) : super.delete(key)))
  }
}
