import type { Habit, HabitInput } from '@/services/HabitsApi'

/** What the editor holds; texts are as they were typed. */
export type HabitForm = Required<
  Omit<HabitInput, 'clientId' | 'description' | 'startDate' | 'endDate' | 'reminderTime'>
> &
  Record<'description' | 'startDate' | 'endDate' | 'reminderTime', string>

export const habitForm = (habit?: Habit): HabitForm => ({
  name: habit?.name ?? '',
  icon: habit?.icon || '⭐',
  description: habit?.description ?? '',
  frequencyType: habit?.frequencyType ?? 'daily',
  weeklyTarget: habit?.weeklyTarget ?? 3,
  startDate: habit?.startDate ?? '',
  endDate: habit?.endDate ?? '',
  reminderEnabled: habit?.reminderEnabled ?? false,
  reminderTime: habit?.reminderTime || '07:00',
})

/** What is sent. A campaign's habit keeps its name, description and time, so they aren't even mentioned. */
export function habitBody(form: HabitForm, isRewardLocked = false): Partial<HabitInput> {
  const { name, icon, description, frequencyType, weeklyTarget, startDate, endDate, reminderEnabled, reminderTime } =
    form
  return {
    icon,
    frequencyType,
    reminderEnabled,
    ...(frequencyType === 'weekly' && { weeklyTarget }),
    ...(reminderEnabled && { reminderTime }),
    ...(!isRewardLocked && { name: name.trim(), description: description.trim(), startDate, endDate }),
  }
}
