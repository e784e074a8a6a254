/**
 * Changes to the server's data. Their replies may come late or never, in a lift or on the way from Wi-Fi to the mobile
 * network. The app then says that the change may have succeeded, keeps the input, and shows what the server has. It never
 * concludes from other records what has become of a change, and never repeats one by itself.
 *
 * This file notices lost replies and reloads the pages. What else follows from them:
 *
 * - `page.save` (`requests.ts`) asks before it sends something new again. `unanswered.ts` says how that is remembered.
 * - `useLoaded` (`business/loaded.ts`) tells whether a page has loaded again. Until then, what it shows is a guess.
 * - `useForm` (`business/form/`) keeps what it has sent (`sent.ts`). Once the record has loaded again, `fields/attempts.ts`
 *   finds out how much of that is stored, so that it is not taken for another user's change.
 * - Drafts (`business/form/draft.ts`, `business/comments/drafts.ts`) keep all this with the input if the app is closed.
 */
import { ref } from 'vue'
import { TOAST_TIME, toastText } from '@/host/dialogs'
import { broadcaster } from '@/host/broadcaster'
import { ajax, type Outcome } from '@/host/network'
import { REPLY_CODE, same } from '@/shared/codes'
import { currentSession, endExpired, isSameSession } from './currentSession'
import { REQUEST_TIMEOUT, urlOf } from './config'
import { succeeded, type AjaxRet } from './reply'

/** The names of operations that change what pages show, or that send something to people. */
const CHANGE =
  /\/(save|edit|insert|add|update|change|delete|remove|move|synchronization|review|operateLeave|start$|finish|newTaskNode|linkNode|point\/|flow(Agree|Refuse)|approvalOperation|send|register|getVerificationCode)[^/]*$/
/** Reads, preparations of an approval and settings: nobody notices if they are lost or repeated. */
const HARMLESS = /\/(addApproval|address|changeTaskDateOnCreate|deleteFields|updateShowFields?|updateToke)$/

export function isChange(path: string) {
  const [operation] = path.split('?')
  return CHANGE.test(operation) && !HARMLESS.test(operation)
}

let underWay = 0
/** The number of changes that have ended, and when the last one did. */
let ended = 0
let endedAt = -Infinity

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
/** In ms. Without a reply, a change is under way for half a minute. */
const LONGEST_WAIT = 3000
/** Resolves when no change is under way, so that a single request follows several changes. */
export async function changesEnd() {
  const end = performance.now() + LONGEST_WAIT
  while (underWay && performance.now() < end) await pause(50)
}

/**
 * Sends a request. If its reply may show the state before a change, it is repeated once no other change is under way,
 * unless a newer request has replaced it.
 */
export async function upToDate<T>(request: () => Promise<T>, isNewest = () => true): Promise<T> {
  const before = ended
  const reply = await request()
  if (!reply || ended === before) return reply
  await changesEnd()
  return isNewest() ? upToDate(request, isNewest) : reply
}

/**
 * The number of changes without a reply. Until a page has loaded again after one, what it takes for stored is a guess: it
 * must not leave out a request because nothing "has changed".
 */
export const unansweredChanges = ref(0)

/**
 * Calls a function whenever pages must load again what they show: after a change without a reply, or one that the server
 * has refused because its record looks different by now.
 */
export const { listen: onOutdated, send: reloadPages } = broadcaster()

/** What a field says until its change is known to be stored. It stays true after the page has loaded again. */
export const NO_REPLY = '没有收到回复'
const MESSAGES = {
  notStored: '网络中断，操作没有成功，请重试',
  unknown: `${NO_REPLY}，操作可能已经成功，请查看后再试`,
}

/** Whether the user is reading what became of a change. */
export const isOutcomeShown = () => !!toastText.value && performance.now() - endedAt < TOAST_TIME

/** Sends a change. Every request for one goes through here. */
export async function sendChange<T>(request: () => Promise<Outcome<AjaxRet<T>>>): Promise<Outcome<AjaxRet<T>>> {
  const session = currentSession()
  const wasOffline = !navigator.onLine
  underWay++
  const outcome = await request()
  underWay--
  ended++
  endedAt = performance.now()
  const { ret, err } = outcome
  if (err) {
    const fate = wasOffline && !navigator.onLine ? 'notStored' : 'unknown'
    if (fate === 'unknown') {
      unansweredChanges.value++
      reloadWhenReachable()
    }
    return { err: { ...err, fate, msg: MESSAGES[fate] } }
  }
  endExpired(ret, session)
  if (!succeeded(ret) && !same(ret.code, REPLY_CODE.signedOut) && isSameSession(session)) reloadPages()
  return outcome
}

/** In ms. The first pauses are short, because most interruptions are. */
const FIRST_PAUSE = 300
const LONGEST_PAUSE = 5000

let isWaiting = false
/** Reloads the pages as soon as the server answers, and once more later: it may still have been storing the change. */
export async function reloadWhenReachable() {
  if (isWaiting) return
  isWaiting = true
  const session = currentSession()
  let hasAnswered = false
  for (let ms = FIRST_PAUSE; !hasAnswered && isSameSession(session); ms = Math.min(2 * ms, LONGEST_PAUSE)) {
    await pause(ms)
    // Any small request tells whether the server can be reached.
    hasAnswered = !(await ajax({ url: urlOf('Api/workBench/getIsReadNum'), timeout: REQUEST_TIMEOUT })).err
  }
  isWaiting = false
  if (!isSameSession(session)) return
  reloadPages()
  setTimeout(reloadPages, LONGEST_PAUSE)
}
