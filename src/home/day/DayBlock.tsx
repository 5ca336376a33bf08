import { Suspense } from 'react'
import { useAuth } from '@/auth/useAuth'
import { formatDateKeyLabel } from '@/core/text/dateTexts'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { Skeleton } from '@/ui/page/Skeleton'

const DayCards = lazyWithFallback(async () => (await import('./DayCards')).DayCards)
const StreakDays = lazyWithFallback(async () => (await import('./StreakDays')).StreakDays)

/**
 * The part of the chat where today begins, with the date and today's cards. When the home page is opened for the first
 * time on a day, the chat scrolls to `data-chat-scroll-anchor`.
 */
export const DayBlock = ({ today }: { today: string }) => (
  <section aria-label="今天" data-kept-row={today} className="relative grid grid-cols-1 gap-stack py-2">
    {/* On phones the header covers the top of the list, so the anchor is higher there. */}
    <span
      data-chat-scroll-anchor={today}
      className="absolute -top-[calc(var(--header-height)+var(--safe-area-top))] tablet:top-0"
    />
    <TodayDivider today={today} />
    {/* The placeholder is as high as the cards of most days, so that the date doesn't move when they are loaded. */}
    <Suspense fallback={<Skeleton className="mx-auto h-touch w-2/3 rounded-full" />}>
      <DayCards today={today} />
    </Suspense>
  </section>
)

function TodayDivider({ today }: { today: string }) {
  const name = useAuth().user?.username
  return (
    <div className="flex items-center gap-4 text-xs text-muted-foreground before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border">
      <p className="flex min-w-0 items-center gap-2">
        <time dateTime={today} className="shrink-0 text-sm font-semibold text-foreground">
          今天 · {formatDateKeyLabel(today, today)}
        </time>
        <span className="shrink-0">
          {new Date(`${today}T00:00:00`).toLocaleDateString('zh-CN', { weekday: 'long' })}
        </span>
        {name && <span className="truncate">{name}</span>}
        <Suspense>
          <StreakDays />
        </Suspense>
      </p>
    </div>
  )
}
