import { RefreshCw } from 'lucide-react'
import type { ReactNode } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { Button } from '@/ui/form/Button'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { StateNotice } from '@/ui/page/EmptyState'
import { FailureIcon } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'

interface FinanceStatesProps<T> {
  /** The result of `useLocalFirstQuery`. */
  query: {
    data: T | undefined
    isInitialLoading: boolean
    isRefreshing: boolean
    refresh: (options: { force: boolean }) => unknown
  }
  /** For example "正在加载账单…". */
  loading: string
  /** For example "账单加载失败". */
  failed: string
  retry?: string
  children: (data: T) => ReactNode
}

/** Shows finance data, or a placeholder while it is loading, or an error with a retry button. */
export function FinanceStates<T>({ query, loading, failed, retry = '重试', children }: FinanceStatesProps<T>) {
  if (query.data !== undefined) return children(query.data)
  if (query.isInitialLoading || query.isRefreshing) return <FinanceLoading label={loading} />
  return <FinanceFailed title={failed} retry={retry} onRetry={() => void query.refresh({ force: true })} />
}

export const FinanceLoading = ({ label }: { label: string }) => (
  <div role="status" aria-label={label} className="grid gap-3">
    <Skeleton className="h-36 rounded-card" />
    <Skeleton className="h-52 rounded-card" />
  </div>
)

interface FinanceFailedProps {
  title: string
  retry?: string
  onRetry: () => void
}

/** An error with a retry button, or a notice if the device is offline, where a retry can't help. */
export const FinanceFailed = ({ title, retry = '重试', onRetry }: FinanceFailedProps) =>
  useOnlineStatus() ? (
    <StateNotice mark={<FailureIcon />} title={title}>
      <Button variant="secondary" onClick={onRetry}>
        <RefreshCw className="size-4" aria-hidden />
        {retry}
      </Button>
    </StateNotice>
  ) : (
    <OfflineEmptyState title="暂无离线内容" description="联网后打开过一次，断网也能查看" />
  )
