import dayjs from 'dayjs'
import type { WorkTimeSetting } from '@/shared/nodes'

export type DateKind = 'start' | 'end'

/** By how many days a start goes on, and an end goes back, to a working day; by `restDayType` and weekday. */
const REST_DAYS: Record<string, Record<number, Record<DateKind, number> | undefined> | undefined> = {
  0: { 0: { start: 1, end: -1 } },
  1: { 6: { start: 2, end: -1 }, 0: { start: 1, end: -2 } },
}

const FREE_DAY = '您所选择的时间为非工作日现已自动修改'
const FREE_TIME = '您所选择的时间为非工作时间现已自动修改'

const inSeconds = (time: string) => `${time.padStart(5, '0')}:00`.slice(0, 8)

/**
 * A task's planned start or end, moved onto the project's working days and into its working hours, and what the person is
 * told of it. A start goes on to the next working day and an end back to the last; the hour moves only within its day.
 */
export function dealWithTime(kind: DateKind, picked: string, setting: WorkTimeSetting) {
  const [workStart, workEnd, restStart, restEnd] = [
    setting.workStartTime || '09:00',
    setting.workEndTime || '18:00',
    setting.restStartTime || '12:00',
    setting.restEndTime || '13:30',
  ].map(inSeconds)
  let day = dayjs(picked)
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
