import { useStore } from 'zustand'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { ChatMessagesSkeleton } from '@/ui/page/ChatPageSkeleton'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { PageContainer } from '@/ui/page/PageContainer'
import type { ThreadFeed } from './ThreadFeed'

interface ThreadStatesProps<Thread> {
  feed: ThreadFeed<Thread>
  icon: BrandIcon
  /** Texts for a deleted thread, for a failed request, and for offline use without a cached copy. */
  gone: string
  failed: string
  offline: string
}

/** Shown instead of a conversation that is still loading, was deleted or isn't available. */
export function ThreadStates<Thread>({ feed, icon, gone, failed, offline }: ThreadStatesProps<Thread>) {
  const { failure, isGone } = useStore(feed.store)
  const isOnline = useOnlineStatus()
  if (isGone) return <EmptyState icon={icon} title={gone} className="my-auto" />
  if (!isOnline) return <OfflineEmptyState title="暂无离线内容" description={offline} className="my-auto" />
  if (failure) return <LoadFailed message={failed} onRetry={() => void feed.refresh()} retryLabel="重新加载" />
  return (
    <PageContainer maxWidth="desktop" className="pt-4">
      <ChatMessagesSkeleton />
    </PageContainer>
  )
}
