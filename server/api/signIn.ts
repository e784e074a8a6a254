/*
 * Records visits to customers as an arrival followed by a departure. An empty `leaveTime` marks a
 * visit as open; `save` creates it that way and refuses a second one, so a user has one open visit
 * at a time, until `operateLeave` fills in the departure. Lookups by id and changes go through
 * `ownVisits`, while the paged list uses the wider `visibleVisits`.
 */
import { customers, type Customer } from '../data/customer'
import { visitReply, visits, type Visit } from '../data/visits'
import { area, type Context } from '../store/area'
import { dateTest } from '../store/dates'
import { textIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'
import { visibleOwners } from '../store/rights'
import { edit } from '../store/transaction'
import { authorOf } from '../store/users'
import { same } from '@/shared/codes'

/**
 * Takes the context first and returns a function of a visit, so that it can be passed to `map` and
 * `paged`. A customer that is not found gives an empty name.
 */
const visitWithNames = (ctx: Context) => (visit: Visit) => ({
  ...visitReply(visit),
  customerName: ctx.world.table(customers).find(visit.customerId)?.customerName ?? '',
  ...authorOf(ctx, visit.createUser),
})

const isUnfinished = ({ leaveTime }: Visit) => !leaveTime
const ownVisits = ({ world, user }: Context) =>
  world
    .table(visits)
    .ofFirm(user.accKey)
    .filter(({ createUser }) => createUser === user.id)
/**
 * Searching only the user's own visits gives a foreign id the same refusal as an unknown one.
 */
const ownVisit = (ctx: Context) => ownVisits(ctx).find(({ id }) => same(id, ctx.input.id)) ?? refuse('打卡记录不存在')

/**
 * `||` rather than `??`, so that an empty text is refused too.
 */
const placeIn = (value: unknown) => textIn(value, '打卡位置', 300) || refuse('缺少打卡位置')

/** Returns the visits that the user can see, newest first. */
function visibleVisits(ctx: Context) {
  // No set of owners means no restriction. `filter` makes a new array, so reversing it leaves the
  // order of the table alone.
  const userIds = visibleOwners(ctx)
  return ctx.world
    .table(visits)
    .ofFirm(ctx.user.accKey)
    .filter(({ createUser }) => !userIds || userIds.has(createUser))
    .reverse()
}

area('signIn')
  .get('findNewFinishSignIn', (ctx) => ownVisits(ctx).filter(isUnfinished).map(visitWithNames(ctx)).at(-1) ?? {})
  .get(':id/findSignIn', (ctx) => visitWithNames(ctx)(ownVisit(ctx)))
  .post('save', (ctx) => {
    const { world, user, input } = ctx
    // Goes through `recordsOf` so that the user's access to the customer is checked, and stores
    // the id of the record found instead of the raw input.
    const { id: customerId } = recordsOf<Customer>(ctx, customers.code).one(input.customerId)
    if (ownVisits(ctx).some(isUnfinished)) refuse('您还有未离开的拜访，请先完成离开打卡')
    // Read once, so that creation and arrival have exactly the same time.
    const arriveTime = world.now()
    return done(
      '打卡成功',
      world.table(visits).add({
        accKey: user.accKey,
        createUser: user.id,
        createTime: arriveTime,
        customerId,
        arriveTime,
        arriveLocation: placeIn(input.arriveLocation),
        leaveTime: '',
        leaveLocation: '',
      }).id,
    )
  })
  .post('operateLeave', (ctx) => {
    const visit = ownVisit(ctx)
    if (!isUnfinished(visit)) refuse('已完成离开打卡')
    Object.assign(edit(visit), { leaveLocation: placeIn(ctx.input.leaveLocation), leaveTime: ctx.world.now() })
    return done('打卡成功')
  })
  /** Replaces the place and time of a visit's last step: of its arrival, or of its departure once there is one. */
  .post('edit', (ctx) => {
    const { world, input } = ctx
    const visit = ownVisit(ctx)
    // An open visit needs an arrival place, and a completed one must come without it; the other
    // two combinations are refused. `!!` makes the input a boolean, so that the two can be
    // compared.
    if (isUnfinished(visit) !== !!input.arriveLocation) refuse('只能更新最近一次打卡')
    Object.assign(
      edit(visit),
      input.arriveLocation
        ? { arriveLocation: placeIn(input.arriveLocation), arriveTime: world.now() }
        : { leaveLocation: placeIn(input.leaveLocation), leaveTime: world.now() },
    )
    return done('更新成功')
  })
  .get('queryPage', (ctx) => {
    const { customerId, createUser, arriveTime, leaveTime } = ctx.input
    // An absent date filter becomes a test that accepts every visit.
    const arrived = arriveTime ? dateTest(arriveTime) : () => true
    const left = leaveTime ? dateTest(leaveTime) : () => true
    return paged(
      visibleVisits(ctx).filter(
        (visit) =>
          (!customerId || same(visit.customerId, customerId)) &&
          (!createUser || same(visit.createUser, createUser)) &&
          arrived(visit.arriveTime) &&
          left(visit.leaveTime),
      ),
      ctx.input,
      visitWithNames(ctx),
    )
  })
