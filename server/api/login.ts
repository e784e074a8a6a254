/*
 * Signs users in, registers firms and returns the account menus. Signing in finds the user by
 * account, has the password checked and hands the user to `openSession`, which may still turn the
 * device away. Registration spans several requests: a code goes to the phone, and `register` uses
 * that code up before it creates the firm and its first user. It opens no session, so the new
 * administrator signs in afterwards.
 */
import { randomBytes } from 'node:crypto'
import { same } from '@/shared/codes'
import { FIRM_TYPE } from '@/shared/people'
import { boundDevices } from '../data/people'
import { registeredFirms } from '../data/register'
import { area, type Context, type PublicContext } from '../store/area'
import { ADMIN_ROLE, type User } from '../store/firm'
import { textIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { storePassword } from '../store/passwords'
import { accountMenu } from '../store/rights'
import { edit } from '../store/transaction'
import { needPassword, phoneIn, userByAccount, userInfo } from '../store/users'

const allMenus = (ctx: Context) => ctx.world.menus.map((menu) => accountMenu(ctx, menu))

area('login')
  .publicPostForm('login', signIn)
  .get('queryUserMenuAuth', allMenus)
  .publicPostForm('getVerificationCode', ({ world, input }) => {
    const phone = phoneIn(input.phone)
    // `register` refuses a phone that has an account, so no code is sent to one.
    if (userByAccount(world, phone)) refuse('该手机号已注册，请直接登录')
    world.sms.sendCode(phone, 'register')
    return done('验证码已发送')
  })
  .publicPostForm('checkVerificationCode', ({ world, input }) =>
    world.sms.needCode(phoneIn(input.phone), 'register', input.code),
  )
  .publicPostForm('register', register)

area('accountMenu').get('queryAll', allMenus)

async function signIn(ctx: PublicContext) {
  const { world, input } = ctx
  // The result is not checked here: `needPassword` receives it together with a message that names
  // account and password alike.
  const user = userByAccount(world, String(input.account ?? '').trim())
  return openSession(ctx, await needPassword(ctx, user, input.password, '账号或密码错误'))
}

function openSession(ctx: PublicContext, user: User) {
  const { world, input, session, clientAddress } = ctx
  // A user without an entry here may sign in from any device.
  const devices = boundDevices[user.id]
  if (devices && !devices.includes(String(input.deviceId))) {
    // The app explains the refusal if its own device is missing from the list. The bound devices stay secret.
    return input.deviceId
      ? { macAddress: ['******'] }
      : refuse('此账号已开通设备指纹认证，请用正确的设备进行登录或联系管理员')
  }
  // This comes after the device check, so a refused device gets no session and leaves the failed
  // logins and the login time as they were.
  session.open(user)
  world.failedLogins.clear(user.id, clientAddress)
  edit(user).lastLoginTime = world.now()
  return { ...userInfo(user, ctx), macAddress: devices ?? [] }
}

/** Registers a firm with its first user, who becomes its administrator. */
function register({ world, input }: PublicContext) {
  const phone = phoneIn(input.phone)
  const name = String(input.companyName ?? '')
  const accType = Object.values(FIRM_TYPE).find((type) => same(type, input.accountType)) ?? refuse('请选择公司类型')
  const password = textIn(input.passWord, '密码', 100) || refuse('请填写密码')
  // The register may return several firms for a name; one of them has to match exactly.
  if (!registeredFirms(name).some((firm) => firm.name === name)) refuse('未找到该公司的工商注册信息')
  if ([...world.firms.values()].some((firm) => firm.name === name)) refuse('该公司已注册，请联系贵司的管理员')
  if (userByAccount(world, phone)) refuse('该手机号已注册，请直接登录')
  // The other checks come first, so that a refusal by one of them does not use up the code.
  world.sms.useCode(phone, 'register', input.code)

  const accKey = randomBytes(16).toString('hex')
  world.firms.set(accKey, { accKey, name, accType })
  const { id } = world.addUser({
    accKey,
    accType,
    account: phone,
    nickname: name.slice(0, 4),
    phone,
    email: '',
    portraitUrl: '',
    roleId: ADMIN_ROLE,
    roleName: world.roles[0].roleName,
    isRoleType: '1',
    isShowOrgan: '0',
    deptIds: [],
    lastLoginTime: '',
    createTime: world.now(),
    state: '1',
  })
  // Passwords are kept apart from the users, under the id that `addUser` has just returned.
  world.passwords.set(id, storePassword(password))
  return done('注册成功')
}
