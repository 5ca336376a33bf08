import { Flame } from 'lucide-react'
import { Suspense } from 'react'
import { useAuth } from '@/auth/useAuth'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { formatDateKeyLabel } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { UsersApi } from '@/services/UsersApi'
import { lazyOrElse } from '@/ui/page/lazyOrElse'

const DayCards = lazyOrElse(async () => (await import('./DayCards')).DayCards)

/** Stands in the conversation where today begins. `data-chat-scroll-anchor` is where the day's first opening starts. */
export const DayBlock = ({ today }: { today: string }) => (
  <section aria-label="今天" data-kept-row={today} className="relative grid grid-cols-1 gap-stack py-2">
    {/* On phones the header lies over the list. */}
    <span
      data-chat-scroll-anchor={today}
      className="absolute -top-[calc(var(--header-height)+var(--safe-area-top))] tablet:top-0"
    />
    <TodayDivider today={today} />
    <Suspense>
      <DayCards today={today} />
    </Suspense>
  </section>
)

function TodayDivider({ today }: { today: string }) {
  const name = useAuth().user?.username
  const { data, refresh } = useLocalFirstQuery({
    key: ['home', 'stats'],
    schema: 1,
    fetcher: () => UsersApi.getStats(),
  })
  useRefreshOnFocus({ active: true, onRefresh: () => refresh({ force: true }) })
  const streak = data?.streakDays ?? 0
  return (
    <div className="flex items-center gap-4 text-xs text-muted-foreground before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border">
      <p className="flex min-w-0 items-center gap-2">
        <time dateTime={today} className="shrink-0 text-sm font-semibold text-foreground">
          今天 · {formatDateKeyLabel(today)}
        </time>
        <span className="shrink-0">
          {new Date(`${today}T00:00:00`).toLocaleDateString('zh-CN', { weekday: 'long' })}
        </span>
        {name && <span className="truncate">{name}</span>}
        {streak > 0 && (
          <span
            aria-label={`已连续记录 ${streak} 天`}
            className="flex shrink-0 items-center gap-0.5 text-warning tabular-nums"
          >
            <Flame size={14} aria-hidden />
            {streak}
          </span>
        )}
      </p>
    </div>
  )
}
