import { useEffect } from 'react'
import { isSameRoute } from '@/core/pages/routePath'
import { generateUuid } from '@/core/storage/generateUuid'
import { stateNow } from './useDriveAddress'

/**
 * Each visit to the drive has a random id, which is stored under this key in the state of the history entry. When the
 * user comes back, the app finds the scroll position by this id.
 */
const VISIT = '__velmorineDriveVisit'

/** Scroll positions, by visit and query string. */
const scrollPositions = new Map<string, number>()

const placeNow = (): string => `${String(stateNow()[VISIT])} ${window.location.search}`

/** Restores the scroll position when the user returns to the drive from another page. */
export function useScrollRestoration(scroller: HTMLElement | null): void {
  useEffect(() => {
    if (!scroller) return undefined
    if (!stateNow()[VISIT]) window.history.replaceState({ ...stateNow(), [VISIT]: generateUuid() }, '')
    let wanted = scrollPositions.get(placeNow())
    /** The list loads page by page, so this is called each time it grows, until the position can be reached. */
    const goOn = () => {
      if (wanted === undefined) return
      scroller.scrollTo({ top: wanted, behavior: 'instant' })
      if (scroller.scrollTop >= wanted - 1) wanted = undefined
    }
    const stop = () => {
      wanted = undefined
    }
    const note = () => {
      if (wanted === undefined && isSameRoute(window.location.pathname, '/drive'))
        scrollPositions.set(placeNow(), scroller.scrollTop)
    }
    const growth = new ResizeObserver(goOn)
    for (const part of scroller.children) growth.observe(part)
    const touches = ['pointerdown', 'wheel', 'keydown'] as const
    touches.forEach((name) => scroller.addEventListener(name, stop, { passive: true }))
    scroller.addEventListener('scroll', note, { passive: true })
    return () => {
      growth.disconnect()
      touches.forEach((name) => scroller.removeEventListener(name, stop))
      scroller.removeEventListener('scroll', note)
    }
  }, [scroller])
}
