import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { LoadFailed } from '@/ui/page/LoadFailed'

/** Shown instead of a task list that can't be loaded and isn't cached. */
export const NoJobList = ({ onRetry }: { onRetry: () => void }) =>
  useOnlineStatus() ? (
    <LoadFailed title="任务加载失败" message="网络似乎不稳定，请稍后重试" onRetry={onRetry} />
  ) : (
    <OfflineEmptyState title="暂无离线内容" description="联网后打开过任务列表，断网也能查看上次的任务" />
  )
