import { useEffect, useEffectEvent, useRef } from 'react'
import { readAuthSession } from '@/auth/sessionRecord'
import { useComposerDock } from '@/chat/screen/dock/ComposerDockContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { markNotificationsRead } from '@/services/notices/unreadNotifications'

const SHARE = 0.25
const HEIGHT_PX = 120
/**
 * How long a page must be open before its notifications can count as seen. A list that has just been opened shows
 * other rows for a moment, until it has scrolled to the right place.
 */
const OPENING_MS = 1_000

/** The keys that were marked as seen in this run of the app, or are being sent. */
const claimed = new Set<string>()

const isEnough = ({ isIntersecting, intersectionRatio, intersectionRect }: IntersectionObserverEntry): boolean =>
  isIntersecting && (intersectionRatio >= SHARE || intersectionRect.height >= HEIGHT_PX)

/** Marks notifications as seen once enough of the element that shows them is visible above the composer. */
export function useMarkSeenOnView(keys: readonly string[]) {
  const elementRef = useRef<HTMLDivElement>(null)
  const { cover = 0 } = useComposerDock() ?? {}
  // An effect event, so that the effect doesn't run again each time the composer grows by a line.
  const marginNow = useEffectEvent(() => `0px 0px -${cover}px`)
  // A page that was left stays mounted, so the observer alone would still report its elements as visible.
  const { visible } = usePageActivity()
  const identity = JSON.stringify([...new Set(keys.filter(Boolean))].sort())
  useEffect(() => {
    const wanted = JSON.parse(identity) as string[]
    const element = elementRef.current
    if (!visible || !element || typeof IntersectionObserver === 'undefined') return
    let observer: IntersectionObserver | undefined
    const markSeen = () => {
      const userId = readAuthSession()?.user?.id
      const pending = wanted.filter((key) => !claimed.has(key))
      if (!userId || !pending.length) return
      observer?.disconnect()
      for (const key of pending) claimed.add(key)
      void markNotificationsRead(userId, pending).then((failed) => {
        for (const key of failed) claimed.delete(key)
      })
    }
    const observe = () => {
      if (wanted.every((key) => claimed.has(key))) return
      observer = new IntersectionObserver((entries) => entries.some(isEnough) && markSeen(), {
        threshold: [0, 0.1, SHARE],
        rootMargin: marginNow(),
      })
      observer.observe(element)
    }
    const opening = setTimeout(observe, OPENING_MS)
    return () => {
      clearTimeout(opening)
      observer?.disconnect()
    }
  }, [identity, visible])
  return elementRef
}
