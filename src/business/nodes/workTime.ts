import type { WorkTimeSetting } from '@/shared/nodes'
import { momentOf } from '@/shared/dates'

export type DateKind = 'start' | 'end'

/** The days by which a start moves forward, and an end backward, to a working day; by `restDayType` and weekday. */
const REST_DAYS: Record<string, Record<number, Record<DateKind, number> | undefined> | undefined> = {
  0: { 0: { start: 1, end: -1 } },
  1: { 6: { start: 2, end: -1 }, 0: { start: 1, end: -2 } },
}

const FREE_DAY = '您所选择的时间为非工作日现已自动修改'
const FREE_TIME = '您所选择的时间为非工作时间现已自动修改'

/** Converts a time of day of the working hours, which some servers send with seconds, to "HH:mm:ss". */
export const inSeconds = (time: string) => `${time.padStart(5, '0')}:00`.slice(0, 8)

/**
 * Moves a task's planned start or end to the project's working days and hours, and returns a message for the user. A
 * start moves to the next working day, an end to the previous one; the hour changes only within its day.
 */
export function dealWithTime(kind: DateKind, picked: string, setting: WorkTimeSetting) {
  const [workStart, workEnd, restStart, restEnd] = [
    setting.workStartTime || '09:00',
    setting.workEndTime || '18:00',
    setting.restStartTime || '12:00',
    setting.restEndTime || '13:30',
  ].map(inSeconds)
  let day = momentOf(picked)
  let time = day.format('HH:mm:ss')
  let message = ''

  const move = REST_DAYS[String(setting.restDayType || 0)]?.[day.day()]
  if (move) {
    day = day.add(move[kind], 'day')
    message = FREE_DAY
  }
  if (time < workStart || time > workEnd) {
    time = kind === 'start' ? workStart : workEnd
    message = FREE_TIME
  }
  if (time > restStart && time < restEnd) {
    time = kind === 'start' ? restEnd : restStart
    message = FREE_TIME
  }
  return { time: `${day.format('YYYY-MM-DD')} ${time}`, message }
}
