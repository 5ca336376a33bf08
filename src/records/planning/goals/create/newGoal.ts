import { addDays } from '@/core/text/calendarDays'
import type { GoalInput } from '@/services/GoalsApi'

export interface NewGoalForm {
  title: string
  description: string
  /** YYYY-MM-DD, like `endDate`. */
  startDate: string
  endDate: string
  keyResults: readonly { id: number; text: string }[]
  reminderEnabled: boolean
  /** HH:mm */
  reminderTime: string
}

const DAY_MS = 86_400_000
const USUAL_DAYS = 90

const EMPTY: Omit<NewGoalForm, 'startDate' | 'endDate'> = {
  title: '',
  description: '',
  keyResults: [{ id: 1, text: '' }],
  reminderEnabled: false,
  reminderTime: '09:00',
}

/** The form with what the user has entered so far. The start date is today until the user chooses another one. */
export const newGoalOn = (today: string, entered: Partial<NewGoalForm>): NewGoalForm =>
  changeNewGoal({ ...EMPTY, startDate: today, endDate: addDays(today, USUAL_DAYS) }, entered)

/**
 * Adds a change to what the user has entered so far. If the start date is changed, the end date that the form shows is
 * stored as well. Otherwise it would be calculated from the current day, and would be different tomorrow.
 */
export function enterNewGoal(today: string, entered: Partial<NewGoalForm>, part: Partial<NewGoalForm>) {
  const { endDate } = changeNewGoal(newGoalOn(today, entered), part)
  return { ...entered, ...part, ...(part.startDate && { endDate }) }
}

/** If the start date is moved past the end date, the end date moves too, so that the goal keeps its length. */
function changeNewGoal(form: NewGoalForm, part: Partial<NewGoalForm>): NewGoalForm {
  const next = { ...form, ...part }
  if (next.startDate <= next.endDate) return next
  const days = Math.round((Date.parse(form.endDate) - Date.parse(form.startDate)) / DAY_MS)
  return { ...next, endDate: addDays(next.startDate, days) }
}

/** What is sent for a new goal. */
export function goalInputOf(form: NewGoalForm, now = Date.now()): GoalInput {
  const end = Date.parse(form.endDate)
  return {
    title: form.title,
    description: form.description || '用户自定义目标',
    createdDate: form.startDate,
    targetDate: form.endDate,
    daysLeft: Math.max(0, Math.ceil((end - now) / DAY_MS) + 1),
    totalDays: Math.max(1, Math.ceil((end - Date.parse(form.startDate)) / DAY_MS) + 1),
    category: '自定义',
    color: 'from-purple-500 to-blue-500',
    why: '实现个人成长和目标达成',
    what: form.title,
    how: '通过系统性规划和持续执行来达成目标',
    keyResults: form.keyResults
      .filter(({ text }) => text.trim())
      .map(({ text }, order) => ({ text, completed: false, order })),
    reminderEnabled: form.reminderEnabled,
    ...(form.reminderEnabled && { reminderTime: form.reminderTime }),
  }
}
