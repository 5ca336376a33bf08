import type { ReactNode } from 'react'
import { isNotFound } from '@/core/http/ApiError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { Button } from '@/ui/form/Button'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { EmptyState, StateNotice } from './EmptyState'
import { FailureMark } from './LoadFailed'

export interface RecordStatesProps<T> {
  /** As `useLocalFirstQuery` answers. */
  query: {
    data: T | undefined
    isInitialLoading: boolean
    isRefreshing: boolean
    error: unknown
    refresh: (options: { force: boolean }) => unknown
  }
  /** Blocks in the shape of what comes. */
  loading: ReactNode
  /** 日记加载失败 */
  failed: string
  /** Without a link and without a copy. Left out, `gone` says it too. */
  offline?: { title?: string; description: string }
  icon: BrandIcon
  /** 日记不存在 */
  gone: string
  /** Where to go from here when there is no record. */
  exit: { label: string; onPress: () => void; whileLoading?: boolean }
  /** Named, it is offered for a record that is gone too: it may be back. */
  retryLabel?: string
  children: (record: T) => ReactNode
}

/** One record, or what stands in its place while it loads, after it failed, without a link, and when it is gone. */
export function RecordStates<T>({ query, offline, exit, children, ...texts }: RecordStatesProps<T>) {
  const isOnline = useOnlineStatus()
  const { data, error } = query
  if (data !== undefined) return children(data)
  const leave = (
    <Button variant="secondary" onClick={exit.onPress}>
      {exit.label}
    </Button>
  )
  if (query.isInitialLoading || query.isRefreshing)
    return exit.whileLoading ? (
      <>
        {texts.loading}
        <p className="py-6 text-center">{leave}</p>
      </>
    ) : (
      texts.loading
    )
  if (!isOnline && offline)
    return (
      <OfflineEmptyState
        title={offline.title ?? '暂无离线内容'}
        description={offline.description}
        retryLabel={exit.label}
        onRetry={exit.onPress}
        className="my-auto"
      />
    )
  const leaveOrRetry = (
    <span className="flex gap-3">
      {leave}
      <Button variant="secondary" onClick={() => void query.refresh({ force: true })}>
        {texts.retryLabel ?? '重新加载'}
      </Button>
    </span>
  )
  if (!error || isNotFound(error)) {
    const action = texts.retryLabel ? leaveOrRetry : leave
    return <EmptyState icon={texts.icon} title={texts.gone} action={action} className="my-auto" />
  }
  return (
    <StateNotice mark={<FailureMark />} title={texts.failed} className="my-auto">
      {leaveOrRetry}
    </StateNotice>
  )
}
