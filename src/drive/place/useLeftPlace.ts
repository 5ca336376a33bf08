import { useEffect } from 'react'
import { isSameRoute } from '@/core/pages/routePath'
import { generateUuid } from '@/core/storage/generateUuid'
import { stateNow } from './useDriveAddress'

/** Marks a step in the history: coming back to it is no new visit. */
const VISIT = '__velmorineDriveVisit'

/** How far the list was scrolled, by visit and by what the address names. */
const tops = new Map<string, number>()

const placeNow = (): string => `${String(stateNow()[VISIT])} ${window.location.search}`

/** Back from the player, or from any other page, the drive's list stands where it was left. */
export function useLeftPlace(scroller: HTMLElement | null): void {
  useEffect(() => {
    if (!scroller) return undefined
    if (!stateNow()[VISIT]) window.history.replaceState({ ...stateNow(), [VISIT]: generateUuid() }, '')
    let wanted = tops.get(placeNow())
    /** Its further pages come one after the other, each as soon as the end is in reach. */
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
        tops.set(placeNow(), scroller.scrollTop)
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
