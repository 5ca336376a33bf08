import type { ReactNode } from 'react'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { StateNotice } from '@/ui/page/EmptyState'
import { FailureIcon } from '@/ui/page/LoadFailed'
import { Spinner } from '@/ui/page/Spinner'
import type { WebPageState } from './useWebPage'
import { WebPageFrame } from './WebPageFrame'

interface WebPageBodyProps {
  state: WebPageState
  title: string
  frameKey: number
  isOffline?: boolean
  /** Shown below the error message, for example a button to try again. */
  onFailure: ReactNode
}

/** A generated page, or the reason why it can't be shown. */
export function WebPageBody({ state, title, frameKey, isOffline = false, onFailure }: WebPageBodyProps) {
  if (state.loading || state.isUnconfirmed)
    return (
      <div className="grid flex-1 place-items-center">
        <Spinner />
      </div>
    )
  if (state.offlineNoCache)
    return (
      <OfflineEmptyState
        title="暂无离线内容"
        description="当前离线，这个网页还没有缓存；联网后打开过一次，断网也能查看"
        className="my-auto"
      />
    )
  if (state.error)
    return (
      <StateNotice mark={<FailureIcon />} title={state.error} className="my-auto">
        {onFailure}
      </StateNotice>
    )
  if (!state.page) return null
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      {isOffline && (
        <CachedContentNotice description="当前离线，显示的是上次缓存的网页内容" className="px-gutter py-2" />
      )}
      {state.cacheSkipped && (
        <p className="px-gutter py-2 text-xs text-muted-foreground">
          该网页体积较大（超过 1.5MB），本次未缓存离线副本，联网时可正常查看
        </p>
      )}
      <WebPageFrame title={title} html={state.html} frameKey={frameKey} />
    </div>
  )
}
