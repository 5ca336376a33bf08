import { useEffect, useEffectEvent } from 'react'
import { useLocation } from 'wouter'
import { useHasNewRelease } from '@/core/link/newRelease'
import { retryUntilSuccess } from '@/core/link/retryUntilSuccess'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { pageTitle } from '@/core/pages/pageTitles'
import { Button } from '@/ui/form/Button'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { NoPageFrame } from './NoPageFrame'

interface PageMissingProps {
  /**
   * Loads the page's code. It is called again and again until it succeeds. If there is no `load`, `onRetry` is called
   * instead, once the server can be reached.
   */
  load?: () => Promise<unknown>
  onRetry: () => void
}

/** Shown instead of a page whose code could not be loaded. The back button still works. */
export function PageMissing({ load, onRetry }: PageMissingProps) {
  const [path] = useLocation()
  const loadAgain = useEffectEvent(() => (load ? retryUntilSuccess(load) : whenServerReturns(onRetry)))
  useEffect(() => loadAgain(), [])
  return (
    <NoPageFrame title={pageTitle(path)}>
      <WhyMissing onRetry={onRetry} />
    </NoPageFrame>
  )
}

const reload = (): void => window.location.reload()

/** Shown instead of a segment whose code could not be loaded. `lazyWithFallback` tries to load the code again. */
export const SegmentMissing = () => (
  <div className="pt-24">
    <WhyMissing onRetry={reload} />
  </div>
)

function WhyMissing({ onRetry }: { onRetry: () => void }) {
  const isOnline = useOnlineStatus()
  const isOutdated = useHasNewRelease()
  if (isOutdated)
    return (
      <EmptyState
        icon={VelmorineAssistant}
        title="应用已更新"
        hint="刷新后可以打开这个页面"
        action={
          <Button variant="secondary" onClick={reload}>
            刷新
          </Button>
        }
      />
    )
  if (isOnline) return <LoadFailed message="没有取到这个页面，可能是网络不太稳" onRetry={onRetry} />
  return <OfflineEmptyState title="这个页面还没有打开过" description="现在没有网络，联网后会自动打开" />
}
