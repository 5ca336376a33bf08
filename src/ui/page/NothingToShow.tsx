import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { LoadFailed } from './LoadFailed'

interface NothingToShowProps {
  /** What could not be loaded. */
  failed: string
  /** What can be seen without a network once the page was opened with one. */
  offline?: string
  onRetry: () => void
}

/** In place of what the device has no copy of. Without a network, trying again would not help. */
export function NothingToShow({ failed, offline = '联网后打开过此页，断网也能查看', onRetry }: NothingToShowProps) {
  return useOnlineStatus() ? (
    <LoadFailed title={failed} message="网络似乎不稳定，请稍后重试" onRetry={onRetry} className="my-auto" />
  ) : (
    <OfflineEmptyState title="暂无离线内容" description={offline} className="my-auto" />
  )
}
