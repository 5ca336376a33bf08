import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { monthOf } from '@/core/text/calendarDays'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { HabitsApi } from '@/services/HabitsApi'
import { useHabits } from '../useHabits'
import { useHabitTicks } from './useHabitTicks'

/** The habits, the check-ins of one month, and the actions for both. */
export function useHabitPage() {
  const { query: list, habits, today, isUncertain } = useHabits()
  const [chosenMonth, setMonth] = useState<string>()
  const { first, last } = monthOf(chosenMonth ?? today)
  const records = useLocalFirstQuery({
    key: ['habits', 'records', { startDate: first, endDate: last }],
    schema: 1,
    fetcher: () => HabitsApi.getRecords(first, last),
  })
  const error = list.error ?? records.error
  useEffect(() => {
    if (!error) return
    appLogger.error('[Habits] load failed', { error: failureText(error) })
    toast.error('加载失败，请重试', { id: 'habits-failed' })
  }, [error])

  const reload = () => Promise.all([list.refresh({ force: true }), records.refresh({ force: true })])
  const { tickingId, toggle } = useHabitTicks(today, {
    listAt: list.savedAt,
    recordsAt: records.savedAt,
    reload,
  })
  const hasFailed = isUncertain || records.error !== null
  return {
    list,
    habits: habits?.filter(({ isActive }) => isActive),
    records: records.data ?? [],
    today,
    month: first,
    /** Accepts any day of the month. Undefined means the current month. */
    setMonth,
    reload,
    toggle,
    tickingId,
    hasFailed,
    /** Check-ins are disabled while the data may be outdated. */
    isLocked: hasFailed || tickingId !== undefined || list.isStale || records.isStale,
  }
}

export type HabitPage = ReturnType<typeof useHabitPage>
