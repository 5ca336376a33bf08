import { useContext, useEffect, useRef } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { PageVisitContext } from './PageVisitProvider'

interface PageVisitMarkerProps {
  pageKey?: string
  /** Tells apart what counts under one key: each item of a preview is a visit of its own. */
  viewKey?: string
}

/** Counts a visit whenever its page comes into view; returning from the background is none. */
export function PageVisitMarker({ pageKey, viewKey = pageKey }: PageVisitMarkerProps) {
  const recorder = useContext(PageVisitContext)
  const { visible, pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const counted = useRef<unknown[]>([])

  useEffect(() => {
    // Also when the user went on to a place that counts for itself: coming back is a new visit.
    if (!isActive || !pageKey) counted.current = []
    if (!visible || !recorder || !pageKey) return
    const visit = [recorder, pageKey, viewKey]
    if (visit.every((part, index) => part === counted.current[index])) return
    counted.current = visit
    recorder.record(pageKey)
  }, [recorder, pageKey, viewKey, visible, isActive])
  return null
}
