import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'

export const JobListSkeleton = ({ label = '正在加载云任务' }: { label?: string }) => (
  <div role="status" aria-label={label} className="grid gap-2">
    {[1, 2, 3, 4, 5].map((row) => (
      <Skeleton key={row} className="h-16 rounded-card" />
    ))}
  </div>
)

/** In place of a list of which the device has nothing. */
export const NoJobList = ({ onRetry }: { onRetry: () => void }) =>
  useOnlineStatus() ? (
    <LoadFailed title="任务加载失败" message="网络似乎不稳定，请稍后重试" onRetry={onRetry} />
  ) : (
    <OfflineEmptyState title="暂无离线内容" description="联网后打开过任务列表，断网也能查看上次的任务" />
  )
