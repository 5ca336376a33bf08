import { classifyError } from '@/core/http/classifyError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { messageOf } from '@/core/text/messageOf'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { LoadFailed } from './LoadFailed'

interface ContentUnavailableProps {
  /**
   * The error, if it is known. The user sees its message if it is in Chinese. After a network error without such a
   * message, the user sees a text about the network.
   */
  failed: string
  /** The error, if it is known. The server's own message is shown; only a network error is explained by the network. */
  failure?: unknown
  /** Shown while offline. It says what users can see offline once they have opened the page online. */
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
