import { readWholeNumber } from '@/core/text/readNumber'
import { changesToSend } from '@/services/changedFields'
import type { ScheduleTaskRequest, TaskSchedule } from '@/services/ScheduleTasksApi'
import { SCHEDULE_EVENT_TYPES } from './scheduleTables'

/** The fields of the editor, for both trigger types, so that switching between them loses nothing. */
export interface ScheduleForm {
  title: string
  requirement: string
  triggerType: 'time' | 'event'
  eventType: string
  cooldownMinutes: number
  frequency: string
  time: string
  daysOfWeek: readonly number[]
  /** The text as the user typed it. */
  dayOfMonth: string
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
  dayOfMonth: String(source.dayOfMonth ?? 1),
  months: source.months ?? [],
})

/** Removes `value` from the list, or adds it at the end. */
export const toggle = (chosen: readonly number[], value: number): number[] =>
  chosen.includes(value) ? chosen.filter((each) => each !== value) : [...chosen, value]

export const readDayOfMonth = (text: string): number | undefined => readWholeNumber(text, 1, 31)

export function isComplete(form: ScheduleForm): boolean {
  const isMonthly = form.triggerType === 'time' && form.frequency === 'monthly'
  return !!form.title.trim() && !!form.requirement.trim() && (!isMonthly || !!readDayOfMonth(form.dayOfMonth))
}

/** The request that creates the task. It has only the fields of the chosen trigger type. */
export const scheduleRequestOf = (form: ScheduleForm): ScheduleTaskRequest => ({ ...wordsOf(form), ...planOf(form) })

/**
 * The schedule is always sent as a whole: mixing the choices of two devices would make a schedule that nobody chose.
 */
export function scheduleChanges(before: ScheduleForm): (form: ScheduleForm) => Partial<ScheduleTaskRequest> {
  const fieldsOf = (form: ScheduleForm) => ({ ...wordsOf(form), plan: planOf(form) })
  const changesOf = changesToSend<ReturnType<typeof fieldsOf>>(fieldsOf(before))
  return (form) => {
    const { plan, ...words } = changesOf(fieldsOf(form))
    return { ...words, ...plan }
  }
}

const wordsOf = ({ title, requirement }: ScheduleForm) => ({ title: title.trim(), requirement: requirement.trim() })

function planOf(form: ScheduleForm): TaskSchedule {
  const { eventType, cooldownMinutes, frequency, time, daysOfWeek, dayOfMonth, months } = form
  if (form.triggerType === 'event') return { triggerType: 'event', triggerConfig: { eventType, cooldownMinutes } }
  const byClock: TaskSchedule = { triggerType: 'time', frequency, time }
  if (frequency === 'weekly' && daysOfWeek.length) byClock.daysOfWeek = [...daysOfWeek]
  if (frequency === 'monthly') Object.assign(byClock, { dayOfMonth: readDayOfMonth(dayOfMonth), months: [...months] })
  return byClock
}
