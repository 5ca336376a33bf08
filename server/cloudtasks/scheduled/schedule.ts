/** When a timed task runs: at a time of the user's own day, or when something happens. */
import { badRequest } from '../../http/errors.ts'
import { asText } from '../../http/readRequest.ts'
import type { Fields } from '../../storage/RecordStore.ts'
import { dayAfter, type UserClock } from '../../userClock.ts'
import { EVENTS } from './events.ts'

export interface Schedule {
  triggerType: 'time' | 'event'
  /** The user can't choose "once" in the editor. Only tasks that 小汐 suggests have it. */
  frequency?: 'daily' | 'weekly' | 'monthly' | 'once'
  /** HH:mm */
  time?: string
  /** 0 is Sunday. */
  daysOfWeek?: number[]
  dayOfMonth?: number
  /** Empty: every month. */
  months?: number[]
  triggerConfig?: { eventType: string; cooldownMinutes: number }
}

const NOTHING: Omit<Schedule, 'triggerType'> = {
  frequency: undefined,
  time: undefined,
  daysOfWeek: undefined,
  dayOfMonth: undefined,
  months: undefined,
  triggerConfig: undefined,
}
const EVENT_TYPES = new Set(Object.keys(EVENTS))
const FREQUENCIES = ['daily', 'weekly', 'monthly', 'once'] as const
const USUAL_COOLDOWN = 60
const DAY_NAMES = '日一二三四五六'

const numbersWithin = (sent: unknown, least: number, most: number): number[] =>
  (Array.isArray(sent) ? (sent as unknown[]) : []).filter(
    (value): value is number => Number.isInteger(value) && Number(value) >= least && Number(value) <= most,
  )

/** Checks a schedule sent by the app. The fields of the other trigger type are cleared. */
export function readSchedule(sent: Fields): Schedule {
  if (sent.triggerType === 'event') {
    const { eventType, cooldownMinutes } = (sent.triggerConfig ?? {}) as Fields
    if (!EVENT_TYPES.has(asText(eventType))) throw badRequest('请选择触发事件')
    const minutes = Number(cooldownMinutes)
    const cooldown = Number.isInteger(minutes) && minutes > 0 ? minutes : USUAL_COOLDOWN
    const triggerConfig = { eventType: asText(eventType), cooldownMinutes: cooldown }
    return { ...NOTHING, triggerType: 'event', triggerConfig }
  }
  const time = asText(sent.time)
  const frequency = FREQUENCIES.find((each) => each === (sent.frequency ?? 'daily'))
  if (!frequency || !/^([01]\d|2[0-3]):[0-5]\d$/.test(time)) throw badRequest('触发时间格式不正确')
  const schedule: Schedule = { ...NOTHING, triggerType: 'time', frequency, time }
  if (frequency === 'weekly') {
    const days = numbersWithin(sent.daysOfWeek, 0, 6)
    return { ...schedule, daysOfWeek: days.length ? days : [1] }
  }
  if (frequency !== 'monthly') return schedule
  const [dayOfMonth = 1] = numbersWithin([sent.dayOfMonth], 1, 31)
  return { ...schedule, dayOfMonth, months: numbersWithin(sent.months, 1, 12).sort((a, b) => a - b) }
}

export function describeSchedule(schedule: Schedule): string {
  const { triggerType, frequency, time, daysOfWeek = [], dayOfMonth, months = [], triggerConfig } = schedule
  if (triggerType === 'event') return `${EVENTS[triggerConfig!.eventType]!.label}时`
  if (frequency === 'once') return `一次性 ${time}`
  if (frequency === 'daily') return `每天 ${time}`
  if (frequency === 'weekly') {
    const days = [...daysOfWeek].sort((a, b) => a - b)
    return `每周${days.map((day) => DAY_NAMES[day]).join('、')} ${time}`
  }
  const named: Partial<Record<string, string>> = { '': '每月', '1,4,7,10': '每季度', '1,7': '每半年' }
  return `${named[months.join()] ?? `每年${months.join('、')}月`}${dayOfMonth}日 ${time}`
}

/**
 * How many days ahead the next run is searched. A year is enough even for the 31st of February, which means the last
 * day of the month.
 */
const MAX_DAYS_AHEAD = 366

/** When the schedule is due on `day`, or 0 if it isn't due then. */
export const momentOn = (schedule: Schedule, clock: UserClock, day: string): number =>
  schedule.time && isItsDay(schedule, day) ? clock.at(day, schedule.time) : 0

/** The first time after `after` at which the schedule is due in the user's time zone. */
export function nextRunAfter(schedule: Schedule, clock: UserClock, after: number): string | null {
  if (schedule.triggerType === 'event') return null
  const today = clock.day(after)
  for (let ahead = 0; ahead <= MAX_DAYS_AHEAD; ahead++) {
    const moment = momentOn(schedule, clock, dayAfter(today, ahead))
    if (moment > after) return new Date(moment).toISOString()
  }
  return null
}

function isItsDay({ frequency, daysOfWeek = [], dayOfMonth = 1, months = [] }: Schedule, day: string): boolean {
  if (frequency === 'weekly') return daysOfWeek.includes(new Date(day).getUTCDay())
  if (frequency !== 'monthly') return true
  const [year, month, date] = day.split('-').map(Number) as [number, number, number]
  // In a shorter month, the 31st means the last day.
  const last = new Date(Date.UTC(year, month, 0)).getUTCDate()
  return date === Math.min(dayOfMonth, last) && (!months.length || months.includes(month))
}
