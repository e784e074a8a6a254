/*
 * Keeps visits to customers, with sample rows built from customer meetings, and shapes a visit for
 * sending. Each meeting supplies the arrival time and the customer, whose charge user becomes the
 * visit's author. The length of stay is not stored: visitReply works it out anew from the two
 * times on each call.
 */
import dayjs from 'dayjs'
import { VISITS } from '@/shared/modules'
import { timeAfter } from '../store/dates'
import { Random } from '../store/random'
import { fullRegionName } from '../store/regions'
import type { Stored } from '../store/table'
import { defineTable } from '../store/world'
import { customerMeetings } from './customer'

/** A visit to a customer: times and places of arrival and departure. */
export interface Visit extends Stored {
  customerId: number
  arriveTime: string
  arriveLocation: string
  /** Empty during the visit. */
  leaveTime: string
  leaveLocation: string
}

const STREETS = ['科技园路', '创新大道', '工业三路', '高新南一道', '松岗大道', '产业园西路']
const DAYS = 180

export const visits = defineTable<Visit>({
  code: VISITS,
  sample(world) {
    const random = new Random('visits')
    // The same generator makes the meetings and then the details of each row, so an added or moved
    // draw changes the rows after it.
    return customerMeetings(world, 150, DAYS, random).map(
      ({ time: arriveTime, customer: { id, accKey, chargeUser, customerAddressCode } }) => {
        const place = `${fullRegionName(customerAddressCode)}${random.pick(STREETS)}${random.whole(1, 200)}号`
        return {
          accKey,
          createUser: chargeUser,
          createTime: arriveTime,
          customerId: id,
          arriveTime,
          arriveLocation: place,
          leaveTime: timeAfter(arriveTime, 0, random.whole(25, 170)),
          leaveLocation: place,
        }
      },
    )
  },
})

/** Returns the duration in seconds. */
const stayOf = ({ arriveTime, leaveTime }: Visit) => (leaveTime ? dayjs(leaveTime).diff(arriveTime, 'second') : 0)

/** Returns a visit as it is sent with its follow-up. */
export const visitReply = (visit: Visit) => {
  const { id, customerId, arriveTime, arriveLocation, leaveTime, leaveLocation } = visit
  // From 10:00:00 to 10:45:00 consumeTime is 2700; while leaveTime is empty it is 0.
  return { id, customerId, arriveTime, arriveLocation, leaveTime, leaveLocation, consumeTime: stayOf(visit) }
}
