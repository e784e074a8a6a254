import { randomBytes } from 'node:crypto'
import { same } from '@/shared/codes'
import { FIRM_TYPE } from '@/shared/people'
import { boundDevices } from '../data/people'
import { registeredFirms } from '../data/register'
import { area, type Ask, type OpenAsk } from '../store/area'
import { ADMIN_ROLE, type Person } from '../store/firm'
import { textIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { passwordFits, storePassword } from '../store/passwords'
import { phoneOf, userInfo, withAccount } from '../store/people'
import { accountMenu } from '../store/rights'

const allMenus = (ask: Ask) => ask.world.menus.map((menu) => accountMenu(ask, menu))

area('login')
  .openPostForm('login', signIn)
  .get('queryUserMenuAuth', allMenus)
  .openPostForm('getVerificationCode', ({ world, input }) => {
    const phone = phoneOf(input.phone)
    if (withAccount(world, phone)) refuse('该手机号已注册，请直接登录')
    world.sms.sendCode(phone, 'register')
    return done('验证码已发送')
  })
  .openPostForm('checkVerificationCode', ({ world, input }) =>
    world.sms.needCode(phoneOf(input.phone), 'register', input.code),
  )
  .openPostForm('register', register)

area('accountMenu').get('queryAll', allMenus)

async function signIn(ask: OpenAsk) {
  const { world, input, from } = ask
  const person = withAccount(world, String(input.account ?? '').trim())
  if (person && !world.guesses.allowed(person.id, from)) refuse('密码错误次数过多，请稍后再试')
  if (!(await passwordFits(String(input.password ?? ''), person && world.passwords.get(person.id)))) {
    if (person) world.guesses.wrong(person.id, from)
    refuse('账号或密码错误')
  }
  return letIn(ask, person!)
}

function letIn(ask: OpenAsk, person: Person) {
  const { world, input, session, from } = ask
  const devices = boundDevices[person.id]
  if (devices && !devices.includes(String(input.deviceId))) {
    // The app explains the refusal when its own device is missing from the list. Which devices would do is nobody's business.
    return input.deviceId
      ? { macAddress: ['******'] }
      : refuse('此账号已开通设备指纹认证，请用正确的设备进行登录或联系管理员')
  }
  session.open(person)
  world.guesses.forget(person.id, from)
  person.lastLoginTime = world.now()
  return { ...userInfo(person, ask), macAddress: devices ?? [] }
}

/** A new firm with its first person, who is its administrator. */
function register({ world, input }: OpenAsk) {
  const phone = phoneOf(input.phone)
  const name = String(input.companyName ?? '')
  const accType = Object.values(FIRM_TYPE).find((type) => same(type, input.accountType)) ?? refuse('请选择公司类型')
  const password = textIn(input.passWord, '密码', 100) || refuse('请填写密码')
  if (!registeredFirms(name).some((firm) => firm.name === name)) refuse('未找到该公司的工商注册信息')
  if (world.firms.some((firm) => firm.name === name)) refuse('该公司已注册，请联系贵司的管理员')
  if (withAccount(world, phone)) refuse('该手机号已注册，请直接登录')
  world.sms.useCode(phone, 'register', input.code)

  const accKey = randomBytes(16).toString('hex')
  world.firms.push({ accKey, name, accType })
  const { id } = world.addPerson({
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
  world.passwords.set(id, storePassword(password))
  return done('注册成功')
}
