/** What reaches a phone: its `extra.extra` is the link that a tap follows, "velmor://link?userId=…&type=…&…". */
export interface Notice {
  title: string
  content: string
  extra?: { extra: string }
}

/** Without a notice: what the phone shows of the person's work is no longer so. */
type Listener = (notice?: Notice) => void

/** Notices on their way to the phones that are listening now. */
export class Notices {
  private readonly listeners = new Map<number, Set<Listener>>()

  /** To everybody named who is signed in somewhere. */
  send(userIds: Iterable<number>, notice: Notice) {
    for (const userId of new Set(userIds)) this.listeners.get(userId)?.forEach((listener) => listener(notice))
  }

  /** Lets the phones of these people look anew at what there is to do and to read, without a word. */
  sendChange(userIds: Iterable<number>) {
    for (const userId of new Set(userIds)) this.listeners.get(userId)?.forEach((listener) => listener())
  }

  /** Until the returned function is called. */
  listen(userId: number, listener: Listener) {
    const mine = this.listeners.get(userId) ?? new Set()
    this.listeners.set(userId, mine.add(listener))
    return () => void mine.delete(listener)
  }
}
