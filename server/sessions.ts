import { randomBytes } from 'node:crypto'

const HOURS = 3_600_000
const IDLE = 12 * HOURS

interface Session { userId: number; until: number }

/** Who is signed in, by the secret text that their browser keeps in its cookie. */
export class Sessions {
  private readonly sessions = new Map<string, Session>()
  private readonly ends = new Set<(token: string) => void>()

  open(userId: number) {
    this.forgetIdle()
    const token = randomBytes(24).toString('base64url')
    this.sessions.set(token, { userId, until: Date.now() + IDLE })
    return token
  }

  /** The id of the person behind the secret; every use keeps the session alive. */
  userId(token: string | undefined) {
    const session = token === undefined ? undefined : this.sessions.get(token)
    if (!session) return undefined
    if (session.until < Date.now()) return void this.close(token!)
    session.until = Date.now() + IDLE
    return session.userId
  }

  close(token: string) {
    if (this.sessions.delete(token)) this.ends.forEach((end) => end(token))
  }

  closeOthers(userId: number, kept: string | undefined) {
    for (const [token, session] of this.sessions) {
      if (session.userId === userId && token !== kept) this.close(token)
    }
  }

  /** Calls back whenever a session ends, until the returned function is called. */
  onEnd(end: (token: string) => void) {
    this.ends.add(end)
    return () => void this.ends.delete(end)
  }

  private forgetIdle() {
    for (const [token, session] of this.sessions) if (session.until < Date.now()) this.close(token)
  }
}
