import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'

export interface Habit {
  id: string
  name: string
  icon: string
  frequencyType: string
  weeklyTarget: number
  reminderEnabled: boolean
  reminderTime?: string | null
  description?: string | null
  startDate?: string | null
  endDate?: string | null
  [field: string]: unknown
}

type NewHabit = Pick<Habit, 'name'> & Partial<Habit>
const at = (id: string) => ({ path: { id } })

function createBody(habit: NewHabit): Record<string, unknown> {
  const { name, icon = '⭐', frequencyType = 'daily', weeklyTarget = 1, reminderEnabled = false } = habit
  const { description, startDate, endDate, reminderTime } = habit
  const optional = Object.entries({ description, startDate, endDate, reminderTime }).filter(([, value]) => value)
  return { name, icon, frequencyType, weeklyTarget, reminderEnabled, ...Object.fromEntries(optional) }
}

export const HabitsApi = {
  list: async () => unwrapData(await typedApiClient.GET<Habit[]>('/habits')),
  getById: async (id: string) => unwrapData(await typedApiClient.GET<Habit>('/habits/{id}', { params: at(id) })),
  create: async (habit: NewHabit) =>
    unwrapData(await typedApiClient.POST<Habit>('/habits', { body: createBody(habit) })),
  update: async (id: string, changes: Partial<Habit>) =>
    unwrapData(await typedApiClient.PUT<Habit>('/habits/{id}', { params: at(id), body: changes })),
  remove: async <T>(id: string) => unwrapData(await typedApiClient.DELETE<T>('/habits/{id}', { params: at(id) })),
  checkIn: async <T>(id: string, { date, isMakeup = false }: { date?: string; isMakeup?: boolean } = {}) =>
    unwrapData(
      await typedApiClient.POST<T>('/habits/{id}/check-in', {
        params: at(id),
        body: { ...(date && { date }), isMakeup },
      }),
    ),
  uncheck: async <T>(id: string, date?: string) =>
    unwrapData(
      await typedApiClient.DELETE<T>('/habits/{id}/check-in', { params: { ...at(id), query: { date: date || null } } }),
    ),
  getRecords: async <T>(startDate: string, endDate: string) =>
    unwrapData(await typedApiClient.GET<T>('/habits/records', { params: { query: { startDate, endDate } } })),
}
