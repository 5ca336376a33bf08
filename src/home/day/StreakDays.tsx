import { Flame } from 'lucide-react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { UsersApi } from '@/services/UsersApi'

/** For how many days in a row something was written. */
export function StreakDays() {
  const { data, refresh } = useLocalFirstQuery({
    key: ['home', 'stats'],
    schema: 1,
    fetcher: () => UsersApi.getStats(),
  })
  useRefreshOnFocus({ active: true, onRefresh: () => refresh({ force: true }) })
  const streak = data?.streakDays ?? 0
  return (
    streak > 0 && (
      <span
        aria-label={`已连续记录 ${streak} 天`}
        className="flex shrink-0 items-center gap-0.5 text-warning tabular-nums"
      >
        <Flame size={14} aria-hidden />
        {streak}
      </span>
    )
  )
}
