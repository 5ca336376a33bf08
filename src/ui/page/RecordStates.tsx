import type { ReactNode } from 'react'
import { isNotFound } from '@/core/http/ApiError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { Button } from '@/ui/form/Button'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { EmptyState, StateNotice } from './EmptyState'
import { FailureIcon } from './LoadFailed'

export interface RecordStatesProps<T> {
  /** The result of `useLocalFirstQuery`. */
  query: {
    data: T | undefined
    isInitialLoading: boolean
    isRefreshing: boolean
    error: unknown
    refresh: (options: { force: boolean }) => unknown
  }
  /** A skeleton of the record. */
  loading: ReactNode
  /** The title after a failure, for example 日记加载失败. */
  failed: string
  /** Shown while offline if the record isn't cached. Without it, `gone` or `failed` is shown. */
  offline?: { title?: string; description: string }
  icon: BrandIcon
  /** The title if the record doesn't exist, for example 日记不存在. */
  gone: string
  /** The button that leads away from the page if there is no record. */
  exit: { label: string; onPress: () => void; whileLoading?: boolean }
  /**
   * The text of the retry button. If set, the button is also shown for a record that doesn't exist, because it may have
   * been restored.
   */
  retryLabel?: string
  children: (record: T) => ReactNode
}

/** Shows one record, or its loading, failed, offline or deleted state. */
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
    <StateNotice mark={<FailureIcon />} title={texts.failed} className="my-auto">
      {leaveOrRetry}
    </StateNotice>
  )
}
