import type { Code } from '@/shared/codes'
import { formatTime } from '@/shared/dates'

/** Somebody has been at a customer's. The server stamps the times. */
export interface Visit {
  id: Code
  customerId: Code
  customerName?: string
  arriveTime?: string
  arriveLocation?: string
  /** Empty while they are there. */
  leaveTime?: string
  leaveLocation?: string
  /** In seconds. */
  consumeTime?: Code
  createUserName?: string
  createUserPortrait?: string
}

/** How long somebody stayed, in whole minutes that have begun: "1h5m". */
export function calcUseTime(seconds?: Code) {
  const minutes = Math.max(1, Math.ceil(Number(seconds || 0) / 60))
  return `${minutes >= 60 ? `${Math.floor(minutes / 60)}h` : ''}${minutes % 60}m`
}

/** The two ends of a visit, as people read them. */
export const endsOf = ({ arriveTime, arriveLocation, leaveTime, leaveLocation }: Visit) => [
  { name: '到达时间', time: formatTime(arriveTime), place: arriveLocation },
  { name: '离开时间', time: formatTime(leaveTime), place: leaveTime ? leaveLocation : '' },
]

/** How far a visit has come. */
export const [NO_CUSTOMER, CHOSEN, ARRIVED, LEFT] = [0, 1, 2, 3]
export const statusOf = ({ customerId, arriveTime, leaveTime }: Partial<Visit>) =>
  leaveTime ? LEFT : arriveTime ? ARRIVED : customerId ? CHOSEN : NO_CUSTOMER
