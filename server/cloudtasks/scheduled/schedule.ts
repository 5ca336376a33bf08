/** When a timed task runs: at a time of the user's own day, or when something happens. */
import { asText, badRequest } from '../../answers.ts'
import type { Fields } from '../../storage/RecordStore.ts'
import { dayAfter, daysBetween, dayText, type UserClock } from '../../userClock.ts'
import { EVENTS } from './events.ts'

export interface Schedule {
  triggerType: 'time' | 'event'
  /** "once" comes from suggestions alone. */
  frequency?: 'daily' | 'weekly' | 'monthly' | 'once'
  /** HH:mm */
  time?: string
  /** 0 is Sunday. */
  daysOfWeek?: number[]
  dayOfMonth?: number
  /** None: every month. */
  months?: number[]
  /** Of "daily": 2 is every other day, counted from the first one. */
  everyDays?: number
  /** Of "weekly": only the first, second … of each month; 5 is the last. */
  weekOfMonth?: number
  /** YYYY-MM-DD, both of them included. */
  startDate?: string
  endDate?: string
  /** Days on which it rests for once. */
  daysOff?: string[]
  triggerConfig?: { eventType: string; cooldownMinutes: number }
}

const NOTHING: Omit<Schedule, 'triggerType'> = {
  frequency: undefined,
  time: undefined,
  daysOfWeek: undefined,
  dayOfMonth: undefined,
  months: undefined,
  everyDays: undefined,
  weekOfMonth: undefined,
  startDate: undefined,
  endDate: undefined,
  daysOff: undefined,
  triggerConfig: undefined,
}
const EVENT_TYPES = new Set(Object.keys(EVENTS))
const FREQUENCIES = ['daily', 'weekly', 'monthly', 'once'] as const
const USUAL_COOLDOWN = 60
const DAY_NAMES = '日一二三四五六'
const LAST_WEEK = 5

const numbersWithin = (sent: unknown, least: number, most: number): number[] =>
  (Array.isArray(sent) ? (sent as unknown[]) : []).filter(
    (value): value is number => Number.isInteger(value) && Number(value) >= least && Number(value) <= most,
  )

const IS_DAY = /^\d{4}-\d{2}-\d{2}$/
const dayOf = (sent: unknown): string | undefined => (IS_DAY.test(asText(sent)) ? asText(sent) : undefined)

/** Between which days it runs, and how many of its days it passes over. */
function readLimits({ frequency, everyDays, weekOfMonth, startDate, endDate, daysOff }: Fields): Partial<Schedule> {
  const [step] = frequency === 'daily' ? numbersWithin([everyDays], 2, 60) : []
  const [week] = frequency === 'weekly' ? numbersWithin([weekOfMonth], 1, LAST_WEEK) : []
  const off = (Array.isArray(daysOff) ? (daysOff as unknown[]) : []).flatMap((day) => dayOf(day) ?? [])
  return {
    ...(step && { everyDays: step }),
    ...(week && { weekOfMonth: week }),
    ...(dayOf(startDate) && { startDate: dayOf(startDate) }),
    ...(dayOf(endDate) && { endDate: dayOf(endDate) }),
    ...(off.length && { daysOff: off }),
  }
}

/** Fields of the other kind of trigger are emptied. */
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
  const schedule: Schedule = { ...NOTHING, triggerType: 'time', frequency, time, ...readLimits({ ...sent, frequency }) }
  if (frequency === 'weekly') {
    const days = numbersWithin(sent.daysOfWeek, 0, 6)
    return { ...schedule, daysOfWeek: days.length ? days : [1] }
  }
  if (frequency !== 'monthly') return schedule
  const [dayOfMonth = 1] = numbersWithin([sent.dayOfMonth], 1, 31)
  return { ...schedule, dayOfMonth, months: numbersWithin(sent.months, 1, 12).sort((a, b) => a - b) }
}

export function describeSchedule(schedule: Schedule): string {
  const { triggerType, frequency, time, triggerConfig } = schedule
  if (triggerType === 'event') return `${EVENTS[triggerConfig!.eventType]!.label}时`
  if (frequency === 'once') return `一次性 ${time}`
  const { startDate, endDate } = schedule
  const limits = [startDate && `${dayText(startDate)}起`, endDate && `到${dayText(endDate)}`].filter(Boolean).join('，')
  return `${daysIn(schedule)}${limits && `（${limits}）`} ${time}`
}

function daysIn(schedule: Schedule): string {
  const { frequency, daysOfWeek = [], dayOfMonth, months = [], everyDays = 1, weekOfMonth, startDate } = schedule
  if (frequency === 'daily' && startDate && everyDays % 7 === 0)
    return `每${everyDays / 7}周的周${DAY_NAMES[new Date(startDate).getUTCDay()]}`
  if (frequency === 'daily') return everyDays > 1 ? `每${everyDays}天` : '每天'
  if (frequency === 'weekly') {
    const days = [...daysOfWeek].sort((a, b) => a - b).map((day) => DAY_NAMES[day])
    if (!weekOfMonth) return `每周${days.join('、')}`
    return `每月${weekOfMonth === LAST_WEEK ? '最后一' : `第${DAY_NAMES[weekOfMonth]}`}个周${days.join('、')}`
  }
  const named: Partial<Record<string, string>> = { '': '每月', '1,4,7,10': '每季度', '1,7': '每半年' }
  return `${named[months.join()] ?? `每年${months.join('、')}月`}${dayOfMonth}日`
}

/** From it every other day is counted where none is named. */
const FIRST_DAY = '2024-01-01'
/** Every month has a last day, so each plan has a date within a year. */
const FARTHEST_DAYS = 366

/** The first moment after `after` at which it is due by the user's clock. */
export function nextRunAfter(schedule: Schedule, clock: UserClock, after: number): string | null {
  if (schedule.triggerType === 'event') return null
  const today = clock.day(after)
  for (let ahead = 0; ahead <= FARTHEST_DAYS; ahead++) {
    const day = dayAfter(today, ahead)
    const moment = isItsDay(schedule, day) ? clock.at(day, schedule.time!) : 0
    if (moment > after) return new Date(moment).toISOString()
  }
  return null
}

function isItsDay(schedule: Schedule, day: string): boolean {
  const { frequency, daysOfWeek = [], dayOfMonth = 1, months = [], everyDays = 1, weekOfMonth } = schedule
  const { startDate = '', endDate = '9999', daysOff = [] } = schedule
  if (day < startDate || day > endDate || daysOff.includes(day)) return false
  const [year, month, date] = day.split('-').map(Number) as [number, number, number]
  const last = new Date(Date.UTC(year, month, 0)).getUTCDate()
  if (frequency === 'weekly') {
    const isItsWeek =
      weekOfMonth === LAST_WEEK ? date > last - 7 : Math.ceil(date / 7) === (weekOfMonth ?? Math.ceil(date / 7))
    return isItsWeek && daysOfWeek.includes(new Date(day).getUTCDay())
  }
  if (frequency !== 'monthly') return daysBetween(startDate || FIRST_DAY, day) % everyDays === 0
  // The 31st of a shorter month is its last day.
  return date === Math.min(dayOfMonth, last) && (!months.length || months.includes(month))
}
