import type { ScheduleTaskRequest, TaskSchedule } from '@/services/ScheduleTasksApi'
import { SCHEDULE_EVENT_TYPES } from './scheduleTables'

/** What the editor holds, for both kinds of trigger at once: switching over loses nothing. */
export interface ScheduleForm {
  title: string
  requirement: string
  triggerType: 'time' | 'event'
  eventType: string
  cooldownMinutes: number
  frequency: string
  time: string
  daysOfWeek: readonly number[]
  dayOfMonth: number
  months: readonly number[]
}

export const scheduleFormOf = (source: Partial<ScheduleTaskRequest> = {}): ScheduleForm => ({
  title: source.title ?? '',
  requirement: source.requirement ?? '',
  triggerType: source.triggerType === 'event' ? 'event' : 'time',
  eventType: source.triggerConfig?.eventType ?? SCHEDULE_EVENT_TYPES[0]!.value,
  cooldownMinutes: source.triggerConfig?.cooldownMinutes ?? 60,
  frequency: source.frequency ?? 'daily',
  time: source.time ?? '09:00',
  daysOfWeek: source.daysOfWeek ?? [],
  dayOfMonth: source.dayOfMonth ?? 1,
  months: source.months ?? [],
})

/** In the order of choosing. */
export const toggle = (chosen: readonly number[], value: number): number[] =>
  chosen.includes(value) ? chosen.filter((each) => each !== value) : [...chosen, value]

export function readDayOfMonth(text: string): number {
  const day = Math.trunc(Number(text))
  return Number.isFinite(day) ? Math.min(Math.max(day, 1), 31) : 1
}

export const isComplete = ({ title, requirement }: ScheduleForm): boolean => !!title.trim() && !!requirement.trim()

/** Only the fields of the chosen trigger. */
export function scheduleRequestOf(form: ScheduleForm): ScheduleTaskRequest {
  const words = { title: form.title.trim(), requirement: form.requirement.trim() }
  const { eventType, cooldownMinutes, frequency, time, daysOfWeek, dayOfMonth, months } = form
  if (form.triggerType === 'event')
    return { ...words, triggerType: 'event', triggerConfig: { eventType, cooldownMinutes } }
  const byClock: TaskSchedule = { triggerType: 'time', frequency, time }
  if (frequency === 'weekly' && daysOfWeek.length) byClock.daysOfWeek = [...daysOfWeek]
  if (frequency === 'monthly') Object.assign(byClock, { dayOfMonth, months: [...months] })
  return { ...words, ...byClock }
}
