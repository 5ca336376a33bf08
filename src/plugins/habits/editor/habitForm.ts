import type { Habit, HabitInput } from '@/services/HabitsApi'

/** The form's values. Texts are as typed. */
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

/** The request body. For a campaign's habit it leaves out the fields that only the campaign may set. */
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
