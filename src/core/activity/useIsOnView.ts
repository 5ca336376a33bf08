import { useLayoutEffect, useRef, type RefObject } from 'react'
import { usePageActivity } from './PageActivity'

/** Whether the user still sees this page. Check it before navigating after a request: the user may have left. */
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
