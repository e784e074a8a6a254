import { ref } from 'vue'
import { credentials } from '@/host/credentials'
import { getPrefs, removePrefs, setPrefs } from '@/kit/prefs'

/** Whether the next sign-in is remembered. */
export const remembersLogin = ref(true)

/** The remembered sign-in: the account is a preference, its password is in protected storage. */
export const rememberedAccount = () => (getPrefs('remberMe') || undefined)?.account

export async function rememberedPassword() {
  const { account = '', password = '' } = getPrefs('remberMe') || {}
  if (!password) return credentials.read(account).catch(() => '')
  // An older version has stored the password as a preference.
  await rememberLogin(account, password)
  return password
}

export async function rememberLogin(account: string, password: string) {
  setPrefs('remberMe', { account, password: '' })
  await credentials.write(account, password).catch(() => {})
}

/** Updates the remembered password. Without one, the next sign-in asks for it. */
export async function rememberPassword(password = '') {
  const account = rememberedAccount()
  if (account) await rememberLogin(account, password)
}

export function forgetLogin() {
  removePrefs('remberMe')
  return credentials.clear().catch(() => {})
}
