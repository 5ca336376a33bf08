/*
 * Reads and changes the user's habits and their check-ins over HTTP. Reads go straight to the
 * typed client, while each write is also wrapped in a refresh helper with the key 'habits', which
 * a new write needs too. Checking in relies on two of the reads to settle a lost response, so a
 * change to their results also affects it.
 */
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { writeOnce } from '@/core/http/writeOnce'
import { creates, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterUpdate, refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

export type HabitFrequencyType = 'daily' | 'weekly'

export interface HabitInput {
  /** A repeated request with the same `clientId` creates no second habit. */
  clientId?: string
  name: string
  icon?: string
  description?: string | null
  frequencyType?: HabitFrequencyType
  /** Times a week, for weekly habits. */
  weeklyTarget?: number
  /** YYYY-MM-DD, like `endDate`. Both limit the period of the habit. */
  startDate?: string | null
  endDate?: string | null
  reminderEnabled?: boolean
  /** HH:mm */
  reminderTime?: string | null
}

export interface Habit extends HabitInput {
  id: string
  icon: string
  frequencyType: HabitFrequencyType
  weeklyTarget: number
  weeklyCount: number
  /** Days in a row, for daily habits. */
  currentStreak: number
  totalCount: number
  todayChecked: boolean
  isActive: boolean
  reminderEnabled: boolean
  creditReward?: number
  /** Created by a campaign: the user can't change its name, description and dates. */
  isRewardLocked?: boolean
}

export interface HabitCheckInRecord {
  habitId: string
  /** YYYY-MM-DD */
  date: string
}

const at = (id: string) => ({ path: { id } })

/**
 * Defaults replace only undefined, so `{ name: 'Run' }` is sent with '⭐', 'daily', 1 and false,
 * but an empty icon stays empty. A field that isn't listed here is dropped, so add new fields of
 * `HabitInput` here too.
 */
function createBody(habit: HabitInput): HabitInput {
  const { name, icon = '⭐', frequencyType = 'daily', weeklyTarget = 1, reminderEnabled = false } = habit
  const { description, startDate, endDate, reminderTime, clientId } = habit
  // Null and empty strings are left out as well: with description '' and reminderTime '08:00',
  // only reminderTime is sent.
  const optional = Object.entries({ description, startDate, endDate, reminderTime, clientId }).filter(
    ([, value]) => value,
  )
  return { name, icon, frequencyType, weeklyTarget, reminderEnabled, ...Object.fromEntries(optional) }
}

const change = <T>(write: Promise<T>): Promise<T> => refreshAfter(write, 'habits')

export const HabitsApi = {
  list: async () => unwrapData(await typedApiClient.GET<Habit[]>('/habits')),
  getById: async (id: string) => unwrapData(await typedApiClient.GET<Habit>('/habits/{id}', { params: at(id) })),
  create: async (habit: HabitInput) =>
    unwrapData(await change(creates.POST<Habit>('/habits', { body: createBody(habit) }))),
  // The changes skip `createBody`: its defaults would overwrite fields that the caller left out,
  // and its filter would drop a null meant to clear a date.
  update: async (id: string, changes: Partial<HabitInput>) =>
    unwrapData(
      await refreshAfterUpdate(
        sets.PUT<Habit>('/habits/{id}', { params: at(id), body: changes }),
        'habits',
        id,
        ({ data }) => data ?? {},
      ),
    ),
  // `deleteOnce` gets a finished path instead of an `{id}` template, so the id is encoded here.
  remove: async (id: string) => refreshAfterDelete(deleteOnce(`/habits/${pathSegment(id)}`), 'habits', id),

  // Without a date, the body is just `{ isMakeup: false }`, and the server picks the day.
  checkIn: async (id: string, { date, isMakeup = false }: { date?: string; isMakeup?: boolean } = {}) =>
    change(
      writeOnce(
        async () =>
          unwrapData(
            await typedApiClient.POST<{ creditReward?: number }>('/habits/{id}/check-in', {
              params: at(id),
              body: { ...(date && { date }), isMakeup },
            }),
          ),
        // If the response is lost, look whether the habit is checked in. A repeated request would be refused if the
        // first one has worked.
        async (): Promise<{ creditReward?: number } | undefined> => {
          // The range is a single day but covers all habits, hence the search by id.
          const isDone = date
            ? (await HabitsApi.getRecords(date, date)).some(({ habitId }) => habitId === id)
            : (await HabitsApi.getById(id)).todayChecked
          // The reward isn't known on this path, so callers must cope without `creditReward`.
          return isDone ? {} : undefined
        },
      ),
    ),
  // A missing or empty date becomes null in the query.
  uncheck: async (id: string, date?: string) =>
    unwrapData(
      await change(
        sets.DELETE<unknown>('/habits/{id}/check-in', {
          params: { ...at(id), query: { date: date || null } },
        }),
      ),
    ),
  getRecords: async (startDate: string, endDate: string) =>
    unwrapData(
      await typedApiClient.GET<HabitCheckInRecord[]>('/habits/records', { params: { query: { startDate, endDate } } }),
    ),
}
