import { onSuccess } from './transaction'

/** A push notice; `extra.extra` is the link that a tap opens, "velmor://link?userId=…&type=…&…". */
export interface Notice {
  title: string
  content: string
  extra?: { extra: string }
}

/** Called without a notice when the user's to-dos or unread messages have changed. */
type Listener = (notice?: Notice) => void

/** Delivers notices to the phones that are connected. */
export class Notices {
  private readonly listeners = new Map<number, Set<Listener>>()

  /** Sends a notice to all connected phones of these users. */
  send(userIds: Iterable<number>, notice: Notice) {
    this.deliver(userIds, notice)
  }

  /** Makes the phones of these users reload their to-dos and unread counts, without showing a notice. */
  sendChange(userIds: Iterable<number>) {
    this.deliver(userIds)
  }

  private deliver(userIds: Iterable<number>, notice?: Notice) {
    const recipients = new Set(userIds)
    onSuccess(() => {
      for (const userId of recipients) this.listeners.get(userId)?.forEach((listener) => listener(notice))
    })
  }

  /** Adds a listener; the returned function removes it. */
  listen(userId: number, listener: Listener) {
    const mine = this.listeners.get(userId) ?? new Set()
    this.listeners.set(userId, mine.add(listener))
    return () => void mine.delete(listener)
  }
}
