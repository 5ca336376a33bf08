import { useContext, useEffect, useRef } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { PageVisitContext } from './PageVisitProvider'

interface PageVisitMarkerProps {
  pageKey?: string
  /** Distinguishes views with the same `pageKey`: each item of a preview is a separate visit. */
  viewKey?: string
}

/** Records a visit whenever its page is shown, but not when the app returns from the background. */
export function PageVisitMarker({ pageKey, viewKey = pageKey }: PageVisitMarkerProps) {
  const recorder = useContext(PageVisitContext)
  const { visible, pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const counted = useRef<unknown[]>([])

  useEffect(() => {
    // Without a `pageKey` the user is on a page that records its own visits. Coming back from there is a new visit.
    if (!isActive || !pageKey) counted.current = []
    if (!visible || !recorder || !pageKey) return
    const visit = [recorder, pageKey, viewKey]
    if (visit.every((part, index) => part === counted.current[index])) return
    counted.current = visit
    recorder.record(pageKey)
  }, [recorder, pageKey, viewKey, visible, isActive])
  return null
}
