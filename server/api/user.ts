import { Readable } from 'node:stream'
import { REPLY_CODE, same } from '@/shared/codes'
import { TASK_STATE } from '@/shared/nodes'
import { approvals, stepsOf, type Approval } from '../data/approval'
import { ownFirm, partnerFirm } from '../data/people'
import { tasks } from '../data/task'
import { area, type Ask, type OpenAsk } from '../store/area'
import type { Person } from '../store/firm'
import { newObjectName } from '../store/objects'
import { done, refuse, Refusal } from '../store/outcome'
import { searchIn, textIn } from '../store/input'
import { paged } from '../store/paging'
import { passwordFits, storePassword } from '../store/passwords'
import { phoneOf, userInfo, withAccount } from '../store/people'
import { recordsOf } from '../store/records'
import { reach } from '../store/rights'
import type { World } from '../store/world'

const colleagues = ({ world, user }: Ask) => world.colleagues(user)

/** A person in a list to choose from. */
const brief = ({ id, nickname, portraitUrl }: Person, { address }: Ask) => ({
  id,
  nickname,
  portraitUrl: address(portraitUrl),
})

/** The same with the number of tasks they have on their hands, for whoever hands out work. */
function withTasks(ask: Ask) {
  const open = ask.world
    .table(tasks)
    .of(ask.user.accKey)
    .filter(({ taskState }) => taskState === TASK_STATE.open || taskState === TASK_STATE.ongoing)
  return (person: Person) => ({
    ...brief(person, ask),
    taskCount: open.filter(({ taskExecutor }) => taskExecutor === person.id).length,
  })
}

const choices = (people: Person[]) => people.map(({ id, nickname }) => ({ key: id, value: nickname }))

/** Callers name the search text after the field they fill. */
const named = (ask: Ask) => {
  const isFound = searchIn(Object.entries(ask.input).find(([key]) => /name$/i.test(key))?.[1])
  return colleagues(ask).filter(({ nickname }) => isFound(nickname))
}

/** Those whose records the person sees. */
function withinReach(ask: Ask) {
  const seen = reach(ask)
  return colleagues(ask).filter(({ id }) => !seen || seen.has(id))
}

area('user')
  .get(':id/findUser', (ask) => {
    const person = colleagues(ask).find(({ id }) => same(id, ask.input.id)) ?? refuse('未找到该用户')
    return userInfo(person, ask)
  })
  .get('queryAllUsersFull', (ask) =>
    Object.fromEntries(colleagues(ask).map((person) => [person.id, userInfo(person, ask)])),
  )
  .get('queryUserFullRelative', (ask) => Object.fromEntries(relatives(ask)))
  .get('queryAll', (ask) => colleagues(ask).map(withTasks(ask)))
  .get('queryAllWithoutSelf', (ask) =>
    colleagues(ask)
      .filter(({ id }) => id !== ask.user.id)
      .map((person) => brief(person, ask)),
  )
  .get('queryPage', (ask) => paged(chosen(ask), ask.input, withTasks(ask)))
  /** Whom one can mention. In an approval these are the people who know of it. */
  .post('queryUsers', (ask) => {
    const { businessCode, businessId } = ask.input
    const approval = same(businessCode, approvals.code) && recordsOf<Approval>(ask, approvals.code).one(businessId)
    return colleagues(ask)
      .filter(({ id }) => !approval || stepsOf(ask.world, approval, id).length)
      .map((person) => brief(person, ask))
  })
  .get('queryDropDownList', (ask) => choices(named(ask)))
  .post('queryDropDownListJurisdiction', (ask) => choices(named(ask)))
  .get('queryDropDownListWithAuth', (ask) => choices(withinReach(ask)))
  .get('queryUsersWithAuth', (ask) => withinReach(ask).map(({ id, nickname }) => ({ Key: id, Value: { nickname } })))
  .postForm('checkOldPassword', async ({ world, user, input, session, from }) => {
    if (!world.guesses.allowed(user.id, from)) refuse('密码错误次数过多，请稍后再试')
    if (!(await passwordFits(String(input.oldPassword ?? ''), world.passwords.get(user.id)))) {
      world.guesses.wrong(user.id, from)
      refuse('旧密码错误')
    }
    session.confirm()
  })
  .openPost('edit', edit)
  // Notices travel over the stream that a signed-in phone keeps open; there is no device to remember.
  .openPostForm('updateToke', () => undefined)

/** People of the firms that work together with one's own. */
function relatives({ world, user, address }: Ask) {
  const partners = [ownFirm, partnerFirm]
  if (!partners.some(({ accKey }) => accKey === user.accKey)) return []
  return partners
    .filter(({ accKey }) => accKey !== user.accKey)
    .flatMap((firm) =>
      world
        .colleagues(firm)
        .map(({ id, nickname, portraitUrl }) => [
          id,
          { id, nickname, portraitUrl: address(portraitUrl), companyName: firm.name },
        ]),
    )
}

function chosen(ask: Ask) {
  const { roleId, deptId } = ask.input
  const roles = roleId ? String(roleId).split(',') : undefined
  return named(ask).filter(
    (person) =>
      (!roles || roles.includes(String(person.roleId))) && (!deptId || person.deptIds.includes(Number(deptId))),
  )
}

/** Changes one's own record; with a code sent to the phone, somebody who is not signed in gets a new password. */
async function edit(ask: OpenAsk) {
  const { world, user, input, session } = ask
  if (input.code !== undefined) return recover(ask)
  if (!user) throw new Refusal('登录已过期，请重新登录', REPLY_CODE.signedOut)
  if (!same(input.id, user.id)) refuse('只能修改自己的资料')

  const phone = input.phone === undefined ? user.phone : phoneOf(input.phone)
  if (phone !== user.phone && withAccount(world, phone)) refuse('该手机号已被使用')
  const nickname =
    input.nickname === undefined ? user.nickname : textIn(input.nickname, '姓名', 50).trim() || refuse('请填写姓名')
  const password = input.password === undefined ? undefined : passwordIn(input.password)
  if (password && !session.useConfirmation()) refuse('请先输入旧密码')
  const portraitUrl =
    input.headPortrait === undefined ? user.portraitUrl : await keepPortrait(world, user, String(input.headPortrait))
  if (password) setPassword(ask, user, password)
  Object.assign(user, { phone, nickname, portraitUrl })
  return done('修改成功')
}

function recover(ask: OpenAsk) {
  const { world, input } = ask
  const phone = phoneOf(input.account)
  const person = withAccount(world, phone)
  if (!person || !same(person.id, input.id)) refuse('该手机号未注册')
  const password = passwordIn(input.password)
  world.sms.useCode(phone, 'recover', input.code)
  setPassword(ask, person!, password)
  return done('密码重设成功')
}

const passwordIn = (typed: unknown) => textIn(typed, '密码', 100) || refuse('请填写新密码')

/** Whoever used the old password elsewhere is signed out. */
function setPassword({ world, session, from }: OpenAsk, person: Person, password: string) {
  world.passwords.set(person.id, storePassword(password))
  world.guesses.forget(person.id, from)
  session.closeOthers(person)
}

async function keepPortrait(world: World, { id }: Person, dataUrl: string) {
  const [, type, base64] =
    /^data:image\/(png|jpe?g|gif|webp);base64,([\w+/=\s]+)$/.exec(dataUrl) ?? refuse('图片格式不支持')
  const name = newObjectName(`.${type}`)
  await world.objects.put(name, Readable.from([Buffer.from(base64, 'base64')]), id)
  return name
}

area('account')
  /** Only the id: whoever asks need not be the one with the phone. */
  .openPost('verifyPhoneAccount', ({ world, input }) => {
    const person = withAccount(world, phoneOf(input.account))
    return person && { id: person.id }
  })

area('sms')
  .openPost('sendVerificationCode', ({ world, input }) => {
    const phone = phoneOf(input.phoneNum)
    if (!withAccount(world, phone)) refuse('该手机号未注册')
    world.sms.sendCode(phone, 'recover')
    return done('验证码已发送')
  })
  .openPost('verifySendCode', ({ world, input }) => world.sms.needCode(phoneOf(input.phoneNum), 'recover', input.code))
