import type { Code } from '@/shared/codes'
import { formatTime, type ServerTime } from '@/shared/dates'

/** A visit to a customer. The server sets the times. */
export interface Visit {
  id: Code
  customerId: Code
  customerName?: string
  arriveTime?: ServerTime
  arriveLocation?: string
  /** Empty during the visit. */
  leaveTime?: ServerTime
  leaveLocation?: string
  /** In seconds. */
  consumeTime?: Code
  createUserName?: string
  createUserPortrait?: string
}

/** Formats a duration in minutes, rounded up: "1h5m". */
export function calcUseTime(seconds?: Code) {
  const minutes = Math.max(1, Math.ceil(Number(seconds || 0) / 60))
  return `${minutes >= 60 ? `${Math.floor(minutes / 60)}h` : ''}${minutes % 60}m`
}

/** Returns the arrival and the departure as display texts. */
export const endsOf = ({ arriveTime, arriveLocation, leaveTime, leaveLocation }: Visit) => [
  { name: '到达时间', time: formatTime(arriveTime), place: arriveLocation },
  { name: '离开时间', time: formatTime(leaveTime), place: leaveTime ? leaveLocation : '' },
]

/** The states of a visit. */
export const [NO_CUSTOMER, CHOSEN, ARRIVED, LEFT] = [0, 1, 2, 3]
export const statusOf = ({ customerId, arriveTime, leaveTime }: Partial<Visit>) =>
  leaveTime ? LEFT : arriveTime ? ARRIVED : customerId ? CHOSEN : NO_CUSTOMER
