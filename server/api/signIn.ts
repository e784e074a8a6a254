import { customers, type Customer } from '../data/customer'
import { addressAt } from '../data/places'
import { visitAsCarried, visits, type Visit } from '../data/visits'
import { area, type Ask } from '../store/area'
import { dateTest } from '../store/dates'
import { textIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { authorOf } from '../store/people'
import { recordsOf } from '../store/records'
import { reach } from '../store/rights'
import { same } from '@/shared/codes'

const told = (ask: Ask) => (visit: Visit) => ({
  ...visitAsCarried(visit),
  customerName: ask.world.table(customers).find(visit.customerId)?.customerName ?? '',
  ...authorOf(ask, visit.createUser),
})

const isUnfinished = ({ leaveTime }: Visit) => !leaveTime
const ownVisits = ({ world, user }: Ask) =>
  world
    .table(visits)
    .of(user.accKey)
    .filter(({ createUser }) => createUser === user.id)
const ownVisit = (ask: Ask) => ownVisits(ask).find(({ id }) => same(id, ask.input.id)) ?? refuse('打卡记录不存在')

const placeIn = (value: unknown) => textIn(value, '打卡位置', 300) || refuse('缺少打卡位置')

/** Whose visits the person may look at. */
function seen(ask: Ask) {
  const people = reach(ask)
  return ask.world
    .table(visits)
    .of(ask.user.accKey)
    .filter(({ createUser }) => !people || people.has(createUser))
    .reverse()
}

area('signIn')
  .get('findNewFinishSignIn', (ask) => ownVisits(ask).filter(isUnfinished).map(told(ask)).at(-1) ?? {})
  .get(':id/findSignIn', (ask) => told(ask)(ownVisit(ask)))
  .post('save', (ask) => {
    const { world, user, input } = ask
    const { id: customerId } = recordsOf<Customer>(ask, customers.code).one(input.customerId)
    if (ownVisits(ask).some(isUnfinished)) refuse('您还有未离开的拜访，请先完成离开打卡')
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
  .post('operateLeave', (ask) => {
    const visit = ownVisit(ask)
    if (!isUnfinished(visit)) refuse('已完成离开打卡')
    Object.assign(visit, { leaveLocation: placeIn(ask.input.leaveLocation), leaveTime: ask.world.now() })
    return done('打卡成功')
  })
  /** The last step of a visit is taken anew, with its time: the arrival until somebody has left, then the leaving. */
  .post('edit', (ask) => {
    const { world, input } = ask
    const visit = ownVisit(ask)
    if (isUnfinished(visit) !== !!input.arriveLocation) refuse('只能更新最近一次打卡')
    Object.assign(
      visit,
      input.arriveLocation
        ? { arriveLocation: placeIn(input.arriveLocation), arriveTime: world.now() }
        : { leaveLocation: placeIn(input.leaveLocation), leaveTime: world.now() },
    )
    return done('更新成功')
  })
  .get('queryPage', (ask) => {
    const { customerId, createUser, arriveTime, leaveTime } = ask.input
    const arrived = arriveTime ? dateTest(arriveTime) : () => true
    const left = leaveTime ? dateTest(leaveTime) : () => true
    return paged(
      seen(ask).filter(
        (visit) =>
          (!customerId || same(visit.customerId, customerId)) &&
          (!createUser || same(visit.createUser, createUser)) &&
          arrived(visit.arriveTime) &&
          left(visit.leaveTime),
      ),
      ask.input,
      told(ask),
    )
  })

/** Stands in for a map service. */
area('map').openGet('address', ({ input }) => {
  const [lon, lat] = [Number(input.lon), Number(input.lat)]
  return Math.abs(lon) <= 180 && Math.abs(lat) <= 90 ? addressAt(lon, lat) : refuse('位置有误')
})
