import { Flame } from 'lucide-react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { UsersApi } from '@/services/UsersApi'

/** The number of days in a row on which the user has written something. */
export function StreakDays() {
  const { data } = useLocalFirstQuery({
    // The key starts with "diaries", so the number is loaded again when the diaries change: the assistant may write
    // today's diary.
    key: ['diaries', 'streak'],
    schema: 1,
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
