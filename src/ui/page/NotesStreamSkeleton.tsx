/*
 * Draws placeholders for a header, the chat messages and a composer that is fixed to the bottom of
 * the window. The layout mode decides whether the phone bar is drawn, while the desktop header
 * skeleton is rendered without a check here.
 */
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { ChatMessagesSkeleton, ComposerSkeleton } from './ChatPageSkeleton'
import { DesktopPageHeaderSkeleton } from './DesktopPageHeaderSkeleton'
import { PageContainer } from './PageContainer'
import { AT_LEAST_FULL_HEIGHT, PageRoot } from './PageRoot'
import { Skeleton } from './Skeleton'

/** The stream of jottings before it is there. */
export function NotesStreamSkeleton() {
  const isPhone = useLayoutMode().modeByWidth === 'phone'
  // The phone bar is fixed and takes no room in the column. The container's top padding below `md`
  // makes up for it with the header height, the safe area and 1rem.
  return (
    <PageRoot aria-busy="true" className={AT_LEAST_FULL_HEIGHT}>
      {isPhone && (
        <div data-surface="chrome" className="fixed inset-x-0 top-0 z-header pt-safe-top">
          <div className="flex h-header items-center gap-2 px-gutter">
            <Skeleton className="size-9" />
            <Skeleton className="mx-auto h-4 w-24" />
            <Skeleton className="size-9" />
            <Skeleton className="size-9" />
          </div>
        </div>
      )}
      <DesktopPageHeaderSkeleton sticky={false} />
      <PageContainer
        maxWidth="desktop"
        className="py-4 max-md:pt-[calc(var(--header-height)+var(--safe-area-top)+1rem)]"
      >
        <ChatMessagesSkeleton />
      </PageContainer>
      <ComposerSkeleton className="fixed inset-x-0 bottom-0 z-sticky" />
    </PageRoot>
  )
}
