import { useEffect, useRef } from 'react'
import { readAuthSession } from '@/auth/sessionRecord'
import { markNotificationsRead } from '@/services/notices/unreadNotifications'

const SHARE = 0.25
const HEIGHT_PX = 120

/** What was sent as seen in this run of the app, or is being sent. */
const claimed = new Set<string>()

const isEnough = ({ isIntersecting, intersectionRatio, intersectionRect }: IntersectionObserverEntry): boolean =>
  isIntersecting && (intersectionRatio >= SHARE || intersectionRect.height >= HEIGHT_PX)

/** Items count as seen once enough of the element that shows them stands on a page that is in view. */
export function useMarkSeenOnView(keys: readonly string[]) {
  const elementRef = useRef<HTMLDivElement>(null)
  const identity = JSON.stringify([...new Set(keys.filter(Boolean))].sort())
  useEffect(() => {
    const wanted = JSON.parse(identity) as string[]
    const element = elementRef.current
    if (!element || typeof IntersectionObserver === 'undefined') return
    let observer: IntersectionObserver | undefined
    const stop = () => observer?.disconnect()
    const markSeen = () => {
      const userId = readAuthSession()?.user?.id
      const pending = wanted.filter((key) => !claimed.has(key))
      if (!userId || !pending.length) return
      stop()
      for (const key of pending) claimed.add(key)
      void markNotificationsRead(userId, pending).then((failed) => {
        for (const key of failed) claimed.delete(key)
      })
    }
    // A new observer reports at once where the element stands.
    const observe = () => {
      stop()
      if (document.hidden || wanted.every((key) => claimed.has(key))) return
      observer = new IntersectionObserver((entries) => !document.hidden && entries.some(isEnough) && markSeen(), {
        threshold: [0, 0.1, SHARE],
      })
      observer.observe(element)
    }
    observe()
    document.addEventListener('visibilitychange', observe)
    return () => {
      stop()
      document.removeEventListener('visibilitychange', observe)
    }
  }, [identity])
  return elementRef
}
