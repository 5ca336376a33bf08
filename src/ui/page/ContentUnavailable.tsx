import { classifyError } from '@/core/http/classifyError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { messageOf } from '@/core/text/messageOf'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { LoadFailed } from './LoadFailed'

interface ContentUnavailableProps {
  /** The title after a failure, for example 签到记录加载失败. */
  failed: string
  /** The error, if it is known. If possible, the text below the title explains it. */
  failure?: unknown
  /** The text while offline. The default one says that users can read the page offline if they have opened it online. */
  offline?: string
  onRetry: () => void
  retryLabel?: string
}

/**
 * Shown instead of content that isn't cached on this device. While offline there is no retry button, because a retry
 * would fail.
 */
export function ContentUnavailable(props: ContentUnavailableProps) {
  const { failed, failure, offline = '联网后打开过此页，断网也能查看', onRetry, retryLabel } = props
  return useOnlineStatus() ? (
    <LoadFailed
      title={failed}
      message={failure === undefined ? undefined : reasonOf(failure, failed)}
      onRetry={onRetry}
      retryLabel={retryLabel}
      className="my-auto"
    />
  ) : (
    <OfflineEmptyState title="暂无离线内容" description={offline} className="my-auto" />
  )
}

function reasonOf(failure: unknown, title: string): string {
  const reason = messageOf(failure, classifyError(failure) === 'transport' ? '网络似乎不稳定，请稍后重试' : '')
  return reason === title ? '' : reason
}
