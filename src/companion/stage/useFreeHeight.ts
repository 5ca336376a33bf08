import { useEffect, useState, type RefObject } from 'react'
import { watchPageLayout } from '@/ui/layout/watchPageLayout'

const CONTENT = '[data-message-tail], [data-surface], button, a, p, img'
/** Up to this height above a composer, the page is faded out. So the companion can't cover anything there. */
const MIN_PX = 30
const FIGURE_PX = 94
/** While a reply is arriving, the companion stays this low, because the next lines may appear just above the composer. */
const FREE_WHILE_GROWING_PX = 48
const STEP_PX = 6
/** The positions of the companion's head and shoulders, in pixels from the right. */
const COLUMNS = [24, 42, 60, 78]

function freeHeight(stage: Element): number {
  const { right, bottom } = stage.getBoundingClientRect()
  const isTaken = (x: number, y: number) => {
    const there = document.elementsFromPoint?.(right - x, bottom - y).filter((element) => !stage.contains(element))
    // At this point the composer covers the page, and the composer's own elements leave space for the companion.
    if (!there || there[0]?.closest('[data-chat-dock]')) return false
    return there.some((element) => {
      const content = element.closest(CONTENT)
      return content !== null && !content.contains(stage)
    })
  }
  for (let y = MIN_PX + STEP_PX; y < FIGURE_PX; y += STEP_PX) if (COLUMNS.some((x) => isTaken(x, y))) return y - STEP_PX
  return FIGURE_PX
}

interface FreeHeightOptions {
  stage: RefObject<Element | null>
  /** The element around the whole composer. */
  dock: Element | null
  isHere: boolean
  isUp: boolean
  /** A reply is arriving, and grows down towards the companion. */
  isGrowing: boolean
}

/** The height up to which the companion may rise, in pixels, without covering text, pictures or buttons. */
export function useFreeHeight({ stage, dock, isHere, isUp, isGrowing }: FreeHeightOptions): number {
  const [free, setFree] = useState(MIN_PX)
  useEffect(() => {
    if (!isHere || !dock) return undefined
    return watchPageLayout(() => stage.current && setFree(freeHeight(stage.current)), dock)
    // The height is also measured when `isUp` or `isGrowing` changes: `watchPageLayout` doesn't notice the end of a reply,
    // for example.
  }, [stage, dock, isHere, isUp, isGrowing])
  return isGrowing ? FREE_WHILE_GROWING_PX : free
}
