import { useLayoutEffect, useRef, type RefObject } from 'react'
import { usePageActivity } from './PageActivity'

/** For answers that outlive their page: whether the user still sees it. Only then may they lead somewhere. */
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
