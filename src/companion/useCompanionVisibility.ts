import { useEffect, useState, useSyncExternalStore, type RefObject } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { prefersReducedMotion, REDUCED_MOTION_QUERY } from '@/ui/layout/reducedMotion'
import { watchMediaQuery } from '@/ui/layout/watchMediaQuery'

const watchMotion = (onChange: () => void) => watchMediaQuery(REDUCED_MOTION_QUERY, onChange)

const canObserve = () => typeof IntersectionObserver === 'function'

/** Whether a companion is visible, and whether the user prefers reduced motion. */
export function useCompanionVisibility(view: RefObject<Element | null>) {
  const page = usePageActivity()
  const [isInView, setIsInView] = useState(!canObserve())
  const reduced = useSyncExternalStore(watchMotion, prefersReducedMotion)

  useEffect(() => {
    const element = view.current
    if (!element || !canObserve()) return undefined
    const observer = new IntersectionObserver((entries) => setIsInView(entries[entries.length - 1]!.isIntersecting), {
      threshold: 0.1,
    })
    observer.observe(element)
    return () => observer.disconnect()
  }, [view])
  return { visible: isInView && page.visible, reduced }
}
