import { classifyError } from '@/core/http/classifyError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { messageOf } from '@/core/text/messageOf'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { LoadFailed } from './LoadFailed'

interface NothingToShowProps {
  /** What could not be loaded. */
  failed: string
  /** Why, where that is known: what the server said is shown, and the network is blamed only for its own. */
  failure?: unknown
  /** What can be seen without a network once the page was opened with one. */
  offline?: string
  onRetry: () => void
  retryLabel?: string
}

/** In place of what the device has no copy of. Without a network, trying again would not help. */
export function NothingToShow(props: NothingToShowProps) {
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
