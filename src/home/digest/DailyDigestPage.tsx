/*
 * Shows the digest of one day, with a row of chips to switch days. The address is the source of
 * the requested date: it goes into `useDailyDigest`, which returns the digest, the days to offer
 * and the day that is shown. From these the page picks one of four views: skeletons, the digest, a
 * failure with a retry, or an empty state that can start a new digest for today.
 */
import { MessageCircle } from 'lucide-react'
import { useRef } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { nearDayName } from '@/core/text/calendarDays'
import { Button } from '@/ui/form/Button'
import { VelmorineMemory } from '@/ui/icons/brandIcons'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { Skeleton } from '@/ui/page/Skeleton'
import { DigestIssue } from './DigestIssue'
import { showDigestOf, useDailyDigest, useMakeDigest } from './useDailyDigest'
import { useDigestScrollPosition } from './useDigestScrollPosition'

/**
 * Days without a special name get month and day cut from the date key by position: a key that ends
 * in `-03-09` becomes `03月09日`. The key therefore needs two-digit months and days.
 */
const chipLabel = (date: string, today: string): string =>
  nearDayName(date, today) || `${date.slice(5, 7)}月${date.slice(8, 10)}日`

/** The daily digest: a book or an app, a few articles, and why the assistant chose them. */
export function DailyDigestPage() {
  // Null if the address has no date, which the empty state below treats as today.
  const date = new URLSearchParams(useSearch()).get('date')
  const { digest, dates, isLoading, hasFailed, retry, shownDate } = useDailyDigest(date)
  const today = useToday()
  const scroller = useRef<HTMLDivElement>(null)
  // The last argument turns true only when loading is over and a digest exists. Before that, the
  // scroller holds skeletons or an empty state, not the content to which a position belongs.
  useDigestScrollPosition(scroller, shownDate, !isLoading && !!digest)
  // Being ready is not enough: a digest with an intro and themes but neither a pick nor articles
  // falls through to the views below.
  const hasPick = digest?.status === 'ready' && (!!digest.book || !!digest.articles?.length)
  // The order of the cases matters. A digest with content is tested before `hasFailed`, so a
  // failed request does not replace content that can still be shown. The key on `DigestIssue`
  // mounts it anew for each date.
  return (
    <PageLayout
      fullHeight
      contentRef={scroller}
      header={
        <>
          <MobileTabHeader sticky title="每日精选" showRightButtons={false} />
          <DesktopPageHeader
            sticky
            title="每日精选"
            titleAlign="start"
            onBack={() => navigateBack(appRouter)}
            actions={
              <Button variant="secondary" size="sm" className="mr-2" onClick={() => appRouter.push('/')}>
                <MessageCircle size={16} aria-hidden />
                与管家聊聊
              </Button>
            }
          />
        </>
      }
    >
      <PageContainer maxWidth="desktop" className="pb-16">
        {dates.length > 0 && (
          <div
            role="group"
            aria-label="日期"
            className="-mx-gutter flex [scrollbar-width:none] gap-2 overflow-x-auto px-gutter pt-1 pb-3 tabular-nums"
          >
            {dates.map((day) => (
              <ChoiceChip key={day} isChosen={day === shownDate} onClick={() => showDigestOf(day)}>
                {chipLabel(day, today)}
              </ChoiceChip>
            ))}
          </div>
        )}
        <div className="pt-4">
          {isLoading ? (
            <div role="status" aria-label="正在加载" className="grid gap-6">
              {[1, 2, 3].map((block) => (
                <Skeleton key={block} className="h-32" />
              ))}
            </div>
          ) : hasPick ? (
            <DigestIssue key={digest.date} digest={digest} />
          ) : hasFailed ? (
            <LoadFailed onRetry={retry} />
          ) : (
            <DigestEmpty isToday={!date || date === today} />
          )}
        </div>
      </PageContainer>
    </PageLayout>
  )
}

function DigestEmpty({ isToday }: { isToday: boolean }) {
  // Called before the return for other days, since a hook must not depend on a condition.
  const { isMaking, make } = useMakeDigest()
  // Only today's digest can be requested here. For other days the user is pointed to the chips.
  if (!isToday) return <EmptyState icon={VelmorineMemory} title="这一天还没有精选" hint="历史回看请切换上方日期。" />
  return (
    <EmptyState
      icon={VelmorineMemory}
      title="今天的精选还没送到"
      hint="管家每天会基于你的记录，挑一本书或一个 App 与几条资讯，当作碎片时间的小点心。"
      action={
        <Button busy={isMaking} onClick={make}>
          {isMaking ? '生成中...' : '现在生成一份'}
        </Button>
      }
    />
  )
}
