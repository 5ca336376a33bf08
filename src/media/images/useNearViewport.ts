import { useEffect, useRef, useState } from 'react'
import { watchNearness } from '@/ui/layout/nearScroller'

/** Tells when an element first comes near the visible part of its page; without an observer it counts as near at once. */
export function useNearViewport(isLazy: boolean, rootMargin: string) {
  const ref = useRef<HTMLImageElement>(null)
  const [isNear, setIsNear] = useState(!isLazy || typeof IntersectionObserver === 'undefined')
  // The element may be a placeholder first, so the observer starts whenever one appears.
  useEffect(() => {
    if (isNear || !ref.current) return undefined
    return watchNearness(ref.current, rootMargin, (isInReach) => isInReach && setIsNear(true))
  })
  return { ref, isNear }
}
