import { cn } from '@/ui/cn'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { DesktopPageHeaderSkeleton } from './DesktopPageHeaderSkeleton'
import { PageContainer } from './PageContainer'
import { FULL_HEIGHT, PageRoot } from './PageRoot'
import { Skeleton } from './Skeleton'

/** A chat before its messages are there. */
export function ChatPageSkeleton() {
  const isPhone = useLayoutMode().modeByWidth === 'phone'
  return (
    <PageRoot aria-busy="true" className={`pc-page-region ${FULL_HEIGHT}`}>
      {isPhone && (
        <div data-surface="chrome" className="shrink-0 pt-safe-top">
          <div className="flex h-header items-center justify-between px-gutter">
            <Skeleton className="size-8 rounded-full" />
            <Skeleton className="h-4 w-24" />
            <Skeleton className="size-8 rounded-full" />
          </div>
        </div>
      )}
      <DesktopPageHeaderSkeleton sticky={false} />
      <PageContainer maxWidth="desktop" className="min-h-0 grow overflow-y-auto py-4">
        <ChatMessagesSkeleton />
      </PageContainer>
      <ComposerSkeleton />
    </PageRoot>
  )
}

const ROWS = [
  ['w-3/4', 'w-1/2'],
  ['w-full', 'w-2/3'],
  ['w-5/6', 'w-1/3'],
]

export function ChatMessagesSkeleton() {
  return (
    <div className="flex flex-col gap-section">
      {ROWS.map((widths) => (
        <div key={widths[0]} className="flex gap-3">
          <Skeleton className="size-8 shrink-0 rounded-full" />
          <div className="flex grow flex-col gap-2 pt-1">
            {widths.map((width) => (
              <Skeleton key={width} className={cn('h-4', width)} />
            ))}
          </div>
        </div>
      ))}
    </div>
  )
}

export function ComposerSkeleton({ className }: { className?: string }) {
  return (
    <div data-surface="chrome" className={cn('shrink-0 pb-[max(var(--safe-area-bottom),0.5rem)]', className)}>
      <PageContainer maxWidth="desktop" className="pt-2">
        <Skeleton className="h-12 rounded-full" />
      </PageContainer>
    </div>
  )
}
