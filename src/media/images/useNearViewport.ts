import { useEffect, useRef, useState } from 'react'
import { watchNearness } from '@/ui/layout/nearScroller'
import { isScrollFast, whenScrollIsCalm } from '@/ui/layout/scrollPace'

/**
 * Tells when an element is first to be seen: when it is near the visible part of its page, and does not fly past. One
 * that is not lazy, or without an observer, counts as near.
 */
export function useNearViewport(isLazy: boolean, rootMargin: string) {
  const ref = useRef<HTMLImageElement>(null)
  const isObserved = isLazy && typeof IntersectionObserver !== 'undefined'
  const [isNear, setIsNear] = useState(() => !isObserved && !isScrollFast())
  // The element may be a placeholder first, so the observer starts whenever one appears.
  useEffect(() => {
    const element = ref.current
    if (isNear || !element) return undefined
    const see = () => whenScrollIsCalm(element, () => setIsNear(true))
    if (!isObserved) return see()
    let callOff = () => {}
    const stopWatching = watchNearness(element, rootMargin, (isInReach) => {
      callOff()
      if (isInReach) callOff = see()
    })
    return () => {
      callOff()
      stopWatching()
    }
  })
  return { ref, isNear }
}
