import { useEffect, useRef, useState } from 'react'
import { watchNearness } from '@/ui/layout/nearScroller'
import { isScrollFast, afterFastScroll } from '@/ui/layout/scrollSpeed'

/**
 * `isNear` becomes true once the element is near the viewport and the page isn't being scrolled fast. An element that
 * isn't lazy counts as near wherever it is, and so does every element in a browser without IntersectionObserver.
 */
export function useNearViewport(isLazy: boolean, rootMargin: string) {
  const ref = useRef<HTMLImageElement>(null)
  const isObserved = isLazy && typeof IntersectionObserver !== 'undefined'
  const [isNear, setIsNear] = useState(() => !isObserved && !isScrollFast())
  // The `img` may be mounted later than its placeholder, so this effect runs after every render.
  useEffect(() => {
    const element = ref.current
    if (isNear || !element) return undefined
    const see = () => afterFastScroll(element, () => setIsNear(true))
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
