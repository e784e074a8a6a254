import { Readable } from 'node:stream'
import { REPLY_CODE, same } from '@/shared/codes'
import { TASK_STATE } from '@/shared/nodes'
import { approvals, stepsOf, type Approval } from '../data/approval'
import { ownFirm, partnerFirm } from '../data/people'
import { tasks } from '../data/task'
import { area, type Context, type PublicContext } from '../store/area'
import type { User } from '../store/firm'
import { newObjectName } from '../store/objects'
import { done, Refusal, refuse } from '../store/outcome'
import { searchIn, textIn } from '../store/input'
import { paged } from '../store/paging'
import { storePassword } from '../store/passwords'
import { recordsOf } from '../store/records'
import { visibleOwners } from '../store/rights'
import { edit } from '../store/transaction'
import { needPassword, phoneIn, userByAccount, userInfo, userReply } from '../store/users'
import type { World } from '../store/world'

const colleagues = ({ world, user }: Context) => world.colleagues(user)

/** Returns users for a list of choices, with their number of open tasks, which helps to assign new ones. */
function withTasks(ctx: Context) {
  const open = ctx.world
    .table(tasks)
    .ofFirm(ctx.user.accKey)
    .filter(({ taskState }) => taskState === TASK_STATE.open || taskState === TASK_STATE.ongoing)
  return (user: User) => ({
    ...userReply(ctx)(user),
    taskCount: open.filter(({ taskExecutor }) => taskExecutor === user.id).length,
  })
}

const choices = (users: User[]) => users.map(({ id, nickname }) => ({ key: id, value: nickname }))

/** Callers send the search text under the name of the field that they fill in, which always ends in "name". */
const colleaguesByName = (ctx: Context) => {
  const isFound = searchIn(Object.entries(ctx.input).find(([key]) => /name$/i.test(key))?.[1])
  return colleagues(ctx).filter(({ nickname }) => isFound(nickname))
}

/** Returns the colleagues whose records the user can see. */
function visibleColleagues(ctx: Context) {
  const seen = visibleOwners(ctx)
  return colleagues(ctx).filter(({ id }) => !seen || seen.has(id))
}

area('user')
  .get(':id/findUser', (ctx) => {
    const user = colleagues(ctx).find(({ id }) => same(id, ctx.input.id)) ?? refuse('未找到该用户')
    return userInfo(user, ctx)
  })
  .get('queryAllUsersFull', (ctx) => Object.fromEntries(colleagues(ctx).map((user) => [user.id, userInfo(user, ctx)])))
  .get('queryUserFullRelative', (ctx) => Object.fromEntries(partnerColleagues(ctx)))
  .get('queryAll', (ctx) => colleagues(ctx).map(withTasks(ctx)))
  .get('queryAllWithoutSelf', (ctx) =>
    colleagues(ctx)
      .filter(({ id }) => id !== ctx.user.id)
      .map(userReply(ctx)),
  )
  .get('queryPage', (ctx) => paged(filteredColleagues(ctx), ctx.input, withTasks(ctx)))
  /** Returns the users who can be mentioned; in an approval, those who take part in it. */
  .post('queryUsers', (ctx) => {
    const { businessCode, businessId } = ctx.input
    const approval = same(businessCode, approvals.code) && recordsOf<Approval>(ctx, approvals.code).one(businessId)
    return colleagues(ctx)
      .filter(({ id }) => !approval || stepsOf(ctx.world, approval, id).length)
      .map(userReply(ctx))
  })
  .get('queryDropDownList', (ctx) => choices(colleaguesByName(ctx)))
  .post('queryDropDownListJurisdiction', (ctx) => choices(colleaguesByName(ctx)))
  .get('queryDropDownListWithAuth', (ctx) => choices(visibleColleagues(ctx)))
  .get('queryUsersWithAuth', (ctx) =>
    visibleColleagues(ctx).map(({ id, nickname }) => ({ Key: id, Value: { nickname } })),
  )
  .postForm('checkOldPassword', async (ctx) => {
    await needPassword(ctx, ctx.user, ctx.input.oldPassword, '旧密码错误')
    ctx.session.confirm()
  })
  .publicPost('edit', editUser)
  // Notices are sent over a connection that the app keeps open, so there is no device token to store.
  .publicPostForm('updateToke', () => undefined)

/** Returns the users of the firms that cooperate with the user's firm. */
function partnerColleagues({ world, user, fileUrl }: Context) {
  const partners = [ownFirm, partnerFirm]
  if (!partners.some(({ accKey }) => accKey === user.accKey)) return []
  return partners
    .filter(({ accKey }) => accKey !== user.accKey)
    .flatMap((firm) =>
      world
        .colleagues(firm)
        .map(({ id, nickname, portraitUrl }) => [
          id,
          { id, nickname, portraitUrl: fileUrl(portraitUrl), companyName: firm.name },
        ]),
    )
}

function filteredColleagues(ctx: Context) {
  const { roleId, deptId } = ctx.input
  const roles = roleId ? String(roleId).split(',') : undefined
  return colleaguesByName(ctx).filter(
    (user) => (!roles || roles.includes(String(user.roleId))) && (!deptId || user.deptIds.includes(Number(deptId))),
  )
}

/** Changes the user's own profile, or resets a forgotten password with a code from a text message. */
async function editUser(ctx: PublicContext) {
  const { world, user, input, session } = ctx
  if (input.code !== undefined) return resetPassword(ctx)
  if (!user) throw new Refusal('登录已过期，请重新登录', REPLY_CODE.signedOut)
  if (!same(input.id, user.id)) refuse('只能修改自己的资料')

  // The picture is stored first: after a wait, the checks and values below could be out of date.
  const portraitUrl =
    input.headPortrait === undefined ? user.portraitUrl : await storePortrait(world, user, String(input.headPortrait))
  const phone = input.phone === undefined ? user.phone : phoneIn(input.phone)
  if (phone !== user.phone && userByAccount(world, phone)) refuse('该手机号已被使用')
  const nickname =
    input.nickname === undefined ? user.nickname : textIn(input.nickname, '姓名', 50).trim() || refuse('请填写姓名')
  const password = input.password === undefined ? undefined : passwordIn(input.password)
  if (password && !session.useConfirmation()) refuse('请先输入旧密码')
  if (password) setPassword(ctx, user, password)
  Object.assign(edit(user), { phone, nickname, portraitUrl })
  return done('修改成功')
}

function resetPassword(ctx: PublicContext) {
  const { world, input } = ctx
  const phone = phoneIn(input.account)
  const user = userByAccount(world, phone)
  if (!user || !same(user.id, input.id)) refuse('该手机号未注册')
  const password = passwordIn(input.password)
  world.sms.useCode(phone, 'recover', input.code)
  setPassword(ctx, user, password)
  return done('密码重设成功')
}

const passwordIn = (typed: unknown) => textIn(typed, '密码', 100) || refuse('请填写新密码')

/** Sets a password and ends the user's other sessions. */
function setPassword({ world, session, clientAddress }: PublicContext, user: User, password: string) {
  world.passwords.set(user.id, storePassword(password))
  world.failedLogins.clear(user.id, clientAddress)
  session.closeOthers(user)
}

async function storePortrait(world: World, { id }: User, dataUrl: string) {
  const [, type, base64] =
    /^data:image\/(png|jpe?g|gif|webp);base64,([\w+/=\s]+)$/.exec(dataUrl) ?? refuse('图片格式不支持')
  const name = newObjectName(`.${type}`)
  await world.objects.put(name, Readable.from([Buffer.from(base64, 'base64')]), id)
  return name
}

area('account')
  /** Returns only the id, since anyone can send this request. */
  .publicPost('verifyPhoneAccount', ({ world, input }) => {
    const user = userByAccount(world, phoneIn(input.account))
    return user && { id: user.id }
  })

area('sms')
  .publicPost('sendVerificationCode', ({ world, input }) => {
    const phone = phoneIn(input.phoneNum)
    if (!userByAccount(world, phone)) refuse('该手机号未注册')
    world.sms.sendCode(phone, 'recover')
    return done('验证码已发送')
  })
  .publicPost('verifySendCode', ({ world, input }) =>
    world.sms.needCode(phoneIn(input.phoneNum), 'recover', input.code),
  )
