import { useEffect, useRef, useState } from 'react'

/** Tells when an element first comes near the window; without an observer it counts as near at once. */
export function useNearViewport(isLazy: boolean, rootMargin: string) {
  const ref = useRef<HTMLImageElement>(null)
  const [isNear, setIsNear] = useState(!isLazy || typeof IntersectionObserver === 'undefined')
  // The element may be a placeholder first, so the observer starts whenever one appears.
  useEffect(() => {
    const element = ref.current
    if (isNear || !element) return
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some((entry) => entry.isIntersecting)) setIsNear(true)
      },
      { rootMargin },
    )
    observer.observe(element)
    return () => observer.disconnect()
  })
  return { ref, isNear }
}
