import { shallowReactive } from 'vue'
import { onChangeInOtherTab, preferences } from '@/host/preferences'
import type { Code } from '@/shared/codes'
import type { FieldConf } from '@/shared/fieldConf'
import type { UserInfo } from '@/shared/people'
import type { AccountMenu } from '@/shared/rights'
import type { LinkAtParam } from './payloads'

/**
 * Preferences, kept across restarts. Those with a type of one area are declared in that area, as `declare module
 * '@/kit/prefs' { interface Prefs { … } }`.
 */
export interface Prefs {
  // the session
  userId: Code
  userInfo: UserInfo
  /** The server has not confirmed the last sign-out yet. */
  isSigningOut: boolean
  /** The modules that are switched on in the app. */
  menuAuthority: string[]
  /** The user's rights in each module. */
  userPer: AccountMenu[]
  loginShow: boolean
  isRequestPermission: boolean
  /** The account to fill in on the sign-in page. Its password is in protected storage; older versions kept it here. */
  remberMe: { account: string; password: string }

  // names by id, available offline
  /** Project templates. */
  allProObj: Names
  customerQueryAll: Names
  productQueryAll: Names
  /** All colleagues. */
  queryAllUsersFull: Record<string, UserInfo | undefined>
  /** The users of partner firms. */
  queryAllUsersFullRelative: Record<string, (UserInfo & { companyName: string }) | undefined>

  // what the user is doing
  /** A form was opened from the quick-access sheet. Saving it returns to the home window. */
  fastAdd: boolean
  /** Whether the to-do board belongs to a project. */
  ismytodo: boolean
  /** A link for the root window to open. */
  linkAtParam: LinkAtParam
  [fields: `followUpFields ${string}`]: FieldConf[]
}
type Names = Record<string, string | undefined>

/** Values that last until the app is closed. */
interface Memory {
  /** A new symbol for each sign-in. */
  signIn: symbol
  /** The number of unread messages; empty for none. */
  msgTotalLen: number | ''
}

/** Returns a preference parsed from its JSON text, or false if it is missing or empty. */
export function getPrefs<K extends keyof Prefs>(key: K): Prefs[K] | false {
  const text = preferences.get(key)
  if (!text) return false
  try {
    return JSON.parse(text) as Prefs[K]
  } catch {
    return false
  }
}

/** A new symbol for each change of a preference, so that computed values follow it. */
const changes = shallowReactive(new Map<string, symbol>())

/**
 * Returns a function for a value derived from a preference. The result is cached until the stored text changes, because
 * every row of a list may call it: comparing the text is cheap, parsing it is not. Reactive; the result is shared, so
 * callers must not change it.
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

/** Updates preferences that other tabs of this browser change. Returns a function that stops this. */
export const followOtherTabs = (userChanged: () => void) =>
  onChangeInOtherTab((changed) => {
    for (const key of changed === null ? [...changes.keys(), 'userId'] : [changed]) {
      changes.set(key, Symbol())
      if (key === 'userId') userChanged()
    }
  })

/** Stores text as it is and everything else as JSON. */
export function setPrefs<K extends keyof Prefs>(key: K, value: Prefs[K]) {
  preferences.set(key, typeof value === 'string' ? value : (JSON.stringify(value) ?? ''))
  changes.set(key, Symbol())
}

export function removePrefs(key: keyof Prefs) {
  preferences.remove(key)
  changes.set(key, Symbol())
}

/**
 * What only earlier versions read: the tree of regions, the address of another server, opinions without a decision, and
 * drafts of new records whose keys did not contain the module of the record that they belong to.
 */
const OBSOLETE =
  /^(addressQueryAll|localBaseUrl|unsettled|opinion .*|draft \S+ (Api\/\S+|(agent|bugList|cooperativePartner|customer|demand|linkman|product|wiki) \S* \S*))$/

export const removeObsoletePrefs = () =>
  preferences
    .keys()
    .filter((key) => OBSOLETE.test(key))
    .forEach(preferences.remove)

/** Returns the current user's id as text, or false if nobody is signed in. */
export const getUserId = (): string | false => preferences.get('userId') || false

const memory: Partial<Memory> = {}

export function setGlobalData<K extends keyof Memory>(key: K, value: Memory[K]) {
  memory[key] = value
}
export const getGlobalData = <K extends keyof Memory>(key: K): Memory[K] | false => memory[key] ?? false

/** Shown in place of an unknown user's name. */
export const UNKNOWN_USER = '未知用户'

/** All colleagues by user id. */
export const getColleagues = fromPrefs('queryAllUsersFull', (people) => people || {})

/** The users of partner firms by user id. */
export const getPartners = fromPrefs('queryAllUsersFullRelative', (people) => people || {})

/** Customer names by id, available before a customer has been loaded. */
export const customerNames = fromPrefs('customerQueryAll', (names) => names || {})

export const getUserInfo = () => getPrefs('userInfo') || undefined
