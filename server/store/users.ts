import type { Context, PublicContext } from './area'
import type { User } from './firm'
import { refuse } from './outcome'
import { passwordMatches } from './passwords'
import type { World } from './world'
import { checkPhone } from '@/shared/phones'

/** Returns a user as it is sent to the app. */
export function userInfo({ deptIds, ...user }: User, { world, fileUrl }: Pick<Context, 'world' | 'fileUrl'>) {
  const belongDepts = world.depts.filter(({ id }) => deptIds.includes(id))
  return {
    ...user,
    btNickname: user.nickname,
    portraitUrl: fileUrl(user.portraitUrl),
    externalId: null,
    authRole: world.roles.find(({ id }) => id === user.roleId),
    belongDepts,
    deptNames: belongDepts.map(({ deptName }) => deptName).join(),
  }
}

/** Returns a user for a list of choices. */
export const userReply =
  ({ fileUrl }: Pick<Context, 'fileUrl'>) =>
  ({ id, nickname, portraitUrl }: User) => ({ id, nickname, portraitUrl: fileUrl(portraitUrl) })

/** Returns the author of a record, as it is sent along with the record. */
export const authorOf = ({ world, fileUrl }: Pick<Context, 'world' | 'fileUrl'>, createUser: number) => ({
  createUser,
  createUserName: world.nameOf(createUser),
  createUserPortrait: fileUrl(world.user(createUser)?.portraitUrl ?? ''),
})

/** Phone numbers arrive as numbers or texts. */
export const phoneIn = (value: unknown) => (checkPhone(String(value ?? '')) ? String(value) : refuse('手机号格式错误'))

/** Users sign in with their account name or phone number. */
export const userByAccount = (world: World, account: string) =>
  account ? world.users.find((user) => user.account === account || user.phone === account) : undefined

/** Refuses a wrong password with `message`, and every password after too many wrong ones. */
export async function needPassword(
  { world, clientAddress }: Pick<PublicContext, 'world' | 'clientAddress'>,
  user: User | undefined,
  password: unknown,
  message: string,
) {
  const isRight = await passwordMatches(String(password ?? ''), user && world.passwords.get(user.id))
  // Checked after the wait: otherwise any number of simultaneous guesses would pass.
  if (user && !world.failedLogins.isAllowed(user.id, clientAddress)) refuse('密码错误次数过多，请稍后再试')
  if (user && isRight) return user
  if (user) world.failedLogins.add(user.id, clientAddress)
  return refuse(message)
}
