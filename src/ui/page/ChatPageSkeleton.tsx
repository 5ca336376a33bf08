import { cn } from '@/ui/cn'
import { CHAT_PAGE_SKELETON, MESSAGES_SKELETON, MESSAGES_SKELETON_CLASS } from './chatSkeleton'
import { PageContainer } from './PageContainer'
import { FULL_HEIGHT, PageRoot } from './PageRoot'
import { Skeleton } from './Skeleton'

export const ChatPageSkeleton = () => (
  <PageRoot
    aria-busy="true"
    className={`pc-page-region ${FULL_HEIGHT}`}
    dangerouslySetInnerHTML={{ __html: CHAT_PAGE_SKELETON }}
  />
)

export const ChatMessagesSkeleton = () => (
  <div aria-hidden="true" className={MESSAGES_SKELETON_CLASS} dangerouslySetInnerHTML={{ __html: MESSAGES_SKELETON }} />
)

export function ComposerSkeleton({ className }: { className?: string }) {
  return (
    <div data-surface="chrome" className={cn('shrink-0 pb-[max(var(--safe-area-bottom),0.5rem)]', className)}>
      <PageContainer maxWidth="desktop" className="pt-2">
        <Skeleton className="h-12 rounded-full" />
      </PageContainer>
    </div>
  )
}
