import { useEffect, useEffectEvent } from 'react'
import { useLocation } from 'wouter'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { pageTitle } from '@/core/pages/pageTitles'
import { OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { NoPageFrame } from './NoPageFrame'

/** In place of a page whose code has not arrived. It keeps the way back, and tries again when the server returns. */
export function PageMissing({ tryAgain }: { tryAgain: () => void }) {
  const [path] = useLocation()
  const open = useEffectEvent(tryAgain)
  useEffect(() => whenServerReturns(() => open()), [])
  return (
    <NoPageFrame title={pageTitle(path)}>
      <WhyMissing onRetry={tryAgain} />
    </NoPageFrame>
  )
}

/** The same within a page, for a segment of it; that one asks again by itself. */
export const SegmentMissing = () => (
  <div className="pt-24">
    <WhyMissing onRetry={() => window.location.reload()} />
  </div>
)

const WhyMissing = ({ onRetry }: { onRetry: () => void }) =>
  useOnlineStatus() ? (
    <LoadFailed message="没有取到这个页面，可能是网络不太稳" onRetry={onRetry} />
  ) : (
    <OfflineEmptyState title="这个页面还没有打开过" description="现在没有网络，联网后会自动打开" />
  )
