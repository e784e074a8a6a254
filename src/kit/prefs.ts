import { shallowReactive } from 'vue'
import { onChangeElsewhere, preferences } from '@/host/preferences'
import type { Code } from '@/shared/codes'
import type { FieldConf } from '@/shared/fieldConf'
import type { UserInfo } from '@/shared/people'
import type { AccountMenu } from '@/shared/rights'
import type { LinkAtParam } from './payloads'

/**
 * The preferences, which the phone keeps across restarts. Those whose type belongs to one area are declared there, as
 * `declare module '@/kit/prefs' { interface Prefs { … } }`.
 */
export interface Prefs {
  // the session
  userId: Code
  userInfo: UserInfo
  /** The modules that are switched on in the app. */
  menuAuthority: string[]
  /** The user's rights in each module. */
  userPer: AccountMenu[]
  loginShow: boolean
  isRequestPermission: boolean
  /** The account that the sign-in page fills in. Its password is in protected storage; older versions kept it here. */
  remberMe: { account: string; password: string }

  // names by id, shown without a request
  /** Project templates. */
  allProObj: Names
  customerQueryAll: Names
  productQueryAll: Names
  /** All colleagues. */
  queryAllUsersFull: Record<string, UserInfo | undefined>
  /** The users of partner firms. */
  queryAllUsersFullRelative: Record<string, (UserInfo & { companyName: string }) | undefined>

  // what the user is doing
  /** A form was opened from the quick-access sheet: saving it leads back to the home window. */
  fastAdd: boolean
  /** Whether the to-do board belongs to a project. */
  ismytodo: boolean
  /** The link that a page has left for the root window. */
  linkAtParam: LinkAtParam
  [fields: `followUpFields ${string}`]: FieldConf[]
}
type Names = Record<string, string | undefined>

/** Values that last until the app ends. */
interface Memory {
  /** Differs for each sign-in. */
  signIn: symbol
  /** The number of unread messages; empty for none. */
  msgTotalLen: number | ''
}

/** The stored value, read from its JSON text; false when the key is absent or empty. */
export function getPrefs<K extends keyof Prefs>(key: K): Prefs[K] | false {
  const text = preferences.get(key)
  if (!text) return false
  try {
    return JSON.parse(text) as Prefs[K]
  } catch {
    return false
  }
}

/** Something new for each change of a stored value. */
const changes = shallowReactive(new Map<string, symbol>())

/**
 * What is worked out from a stored value, kept until the stored text changes. For what every row of a list asks:
 * reading and comparing the text costs next to nothing, parsing it for each row does not. Whatever a page shows by it
 * follows the changes. The result is shared, so callers never change it.
 */
export function fromPrefs<K extends keyof Prefs, R>(key: K, workOut: (value: Prefs[K] | false) => R): () => R {
  let kept: { text: string; result: R } | undefined
  return () => {
    changes.get(key)
    const text = preferences.get(key)
    if (kept?.text !== text) kept = { text, result: workOut(getPrefs(key)) }
    return kept.result
  }
}

/** Follows what other tabs of this browser store, until the returned function is called. */
export const followOtherTabs = (userChanged: () => void) =>
  onChangeElsewhere((changed) => {
    for (const key of changed === null ? [...changes.keys(), 'userId'] : [changed]) {
      changes.set(key, Symbol())
      if (key === 'userId') userChanged()
    }
  })

/** Texts are stored as they are, everything else as JSON. */
export function setPrefs<K extends keyof Prefs>(key: K, value: Prefs[K]) {
  preferences.set(key, typeof value === 'string' ? value : (JSON.stringify(value) ?? ''))
  changes.set(key, Symbol())
}

export function removePrefs(key: keyof Prefs) {
  preferences.remove(key)
  changes.set(key, Symbol())
}

/** The signed-in user's id as text, or false: somebody is signed in exactly when there is one. */
export const getUserId = (): string | false => preferences.get('userId') || false

const memory: Partial<Memory> = {}

export function setGlobalData<K extends keyof Memory>(key: K, value: Memory[K]) {
  memory[key] = value
}
export const getGlobalData = <K extends keyof Memory>(key: K): Memory[K] | false => memory[key] ?? false

/** Shown in place of a user's name that is not known. */
export const UNKNOWN_USER = '未知用户'

/** Everybody in the firm, by user id. */
export const getColleagues = fromPrefs('queryAllUsersFull', (people) => people || {})

/** The users of partner firms, by user id. */
export const getPartners = fromPrefs('queryAllUsersFullRelative', (people) => people || {})

/** The customers' names by id, known before a customer has been read. */
export const customerNames = fromPrefs('customerQueryAll', (names) => names || {})

export const getUserInfo = () => getPrefs('userInfo') || undefined
