import { Flame } from 'lucide-react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { UsersApi } from '@/services/UsersApi'

/** For how many days in a row something was written. */
export function StreakDays() {
  const { data } = useLocalFirstQuery({
    // Among the diaries: the assistant may write today's while this stands there.
    key: ['diaries', 'streak'],
    schema: 1,
    policy: { eachVisit: true },
    fetcher: () => UsersApi.getStats(),
  })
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
