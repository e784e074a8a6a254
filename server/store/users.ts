import { checkPhone } from '@/shared/text'
import type { Context } from './area'
import type { User } from './firm'
import { refuse } from './outcome'
import type { World } from './world'

/** The person as the app keeps them. */
export function userInfo({ deptIds, ...person }: User, { world, address }: Pick<Context, 'world' | 'address'>) {
  const belongDepts = world.depts.filter(({ id }) => deptIds.includes(id))
  return {
    ...person,
    btNickname: person.nickname,
    portraitUrl: address(person.portraitUrl),
    externalId: null,
    authRole: world.roles.find(({ id }) => id === person.roleId),
    belongDepts,
    deptNames: belongDepts.map(({ deptName }) => deptName).join(),
  }
}

/** Who wrote something, as it comes with what they wrote. */
export const authorOf = ({ world, address }: Pick<Context, 'world' | 'address'>, createUser: number) => ({
  createUser,
  createUserName: world.nameOf(createUser),
  createUserPortrait: address(world.user(createUser)?.portraitUrl ?? ''),
})

/** Phone numbers arrive as numbers and as texts. */
export const phoneIn = (value: unknown) => (checkPhone(String(value ?? '')) ? String(value) : refuse('手机号格式错误'))

/** People sign in with their account name or their phone number. */
export const userByAccount = (world: World, account: string) =>
  account ? world.users.find((person) => person.account === account || person.phone === account) : undefined
