import { useContext, useEffect, useRef } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { PageVisitContext } from './PageVisitProvider'

interface PageVisitMarkerProps {
  pageKey?: string
  /**
   * If this key changes, a new visit is recorded, even if the `pageKey` is the same. This happens when another file
   * opens in the detail pane.
   */
  viewKey?: string
}

/** Records a visit whenever its page is shown, but not when the app returns from the background. */
export function PageVisitMarker({ pageKey, viewKey = pageKey }: PageVisitMarkerProps) {
  const recorder = useContext(PageVisitContext)
  const { visible, pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const counted = useRef<unknown[]>([])

  useEffect(() => {
    // The user has left the page, so coming back will be a new visit. `pageKey` is undefined while the user is on a
    // page that records its visits itself.
    if (!isActive || !pageKey) counted.current = []
    if (!visible || !recorder || !pageKey) return
    const visit = [recorder, pageKey, viewKey]
    if (visit.every((part, index) => part === counted.current[index])) return
    counted.current = visit
    recorder.record(pageKey)
  }, [recorder, pageKey, viewKey, visible, isActive])
  return null
}
