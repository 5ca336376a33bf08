import { useLayoutEffect, useRef, type RefObject } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'

/** For notices that outlive their page: whether the page could show what they lead to. */
export function useIsOnView(): RefObject<boolean> {
  const { pageActive, segmentActive } = usePageActivity()
  const isOnView = useRef(false)
  useLayoutEffect(() => {
    isOnView.current = pageActive && segmentActive
    return () => {
      isOnView.current = false
    }
  }, [pageActive, segmentActive])
  return isOnView
}
