import { area, refuse } from '../area.ts'
import { menus } from '../data/menus.ts'
import { passwordFits } from '../passwords.ts'
import { accountMenu } from '../rights.ts'
import { userInfo } from './user.ts'

export const login = area('login')
  .openPost('login', async ({ world, input, session }) => {
    const name = String(input.account ?? '').trim()
    const person = world.people.find(({ account, phone }) => name !== '' && (account === name || phone === name))
    const fits = await passwordFits(String(input.password ?? ''), person && world.passwords.get(person.id))
    if (!person || !fits) refuse('账号或密码错误')
    session.open(person!)
    return { ...userInfo(world, person!), macAddress: [] }
  })
  .get('queryUserMenuAuth', ({ user }) => menus.map((menu) => accountMenu(user, menu)))

export const accountMenus = area('accountMenu')
  .get('queryAll', ({ user }) => menus.map((menu) => accountMenu(user, menu)))
