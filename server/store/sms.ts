import { randomInt } from 'node:crypto'
import { refuse } from './outcome'
import { onSuccess, StoredMap } from './transaction'

const MINUTE = 60_000
const VALID = 5 * MINUTE
const PAUSE = MINUTE
const TRIES = 5

interface Sent {
  code: string
  at: number
  tries: number
}

type Purpose = 'register' | 'recover'

/** Verification codes sent to phones. The sample back-end prints them on its console. */
export class Sms {
  private readonly sent = new StoredMap<string, Sent>()

  constructor(private readonly send: (phone: string, text: string) => void) {}

  sendCode(phone: string, purpose: Purpose) {
    const now = Date.now()
    for (const [key, { at }] of this.sent) if (at + VALID < now) this.sent.delete(key)
    if ((this.sent.get(phone + purpose)?.at ?? 0) + PAUSE > now) refuse('验证码发送过于频繁，请稍后再试')
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    this.sent.set(phone + purpose, { code, at: now, tries: 0 })
    onSuccess(() => this.send(phone, `验证码 ${code}，5分钟内有效`))
  }

  /** Checks a code without using it up. Codes expire, and too many wrong attempts invalidate them. */
  needCode(phone: string, purpose: Purpose, code: unknown) {
    const sent = this.sent.get(phone + purpose)
    const fits = sent && sent.at + VALID >= Date.now() && sent.tries < TRIES && sent.code === String(code)
    if (fits) return
    // A wrong attempt counts although the request is refused.
    if (sent) sent.tries++
    refuse('验证码错误或已过期')
  }

  useCode(phone: string, purpose: Purpose, code: unknown) {
    this.needCode(phone, purpose, code)
    this.sent.delete(phone + purpose)
  }
}
