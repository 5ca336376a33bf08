import { useEffect } from 'react'
import { useToday } from '@/core/activity/useToday'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { HabitsApi } from '@/services/HabitsApi'

/** The user's habits with today's check-ins. Check-ins from other devices appear at the next visit. */
export function useHabits(enabled = true) {
  const today = useToday()
  const query = useLocalFirstQuery({
    key: ['habits', 'list'],
    schema: 1,
    fetcher: HabitsApi.list,
    enabled,
  })
  const isOnline = useOnlineStatus()
  const { data, savedAt, refresh } = query
  const isOfToday = savedAt !== null && toLocalDateKey(new Date(savedAt)) === today
  const isOld = data !== undefined && !isOfToday
  useEffect(() => {
    if (isOld) void refresh()
  }, [isOld, refresh])
  return {
    query,
    today,
    // Data from an earlier day has the check-ins of that day. So all habits are shown as not checked in today.
    habits: isOfToday ? data : data?.map((habit) => ({ ...habit, todayChecked: false })),
    isUncertain: query.error !== null || !isOnline,
  }
}
