import { useEffect, useState, type RefObject } from 'react'
import { whenPageRests } from '@/ui/layout/whenPageRests'

const CONTENT = '[data-message-tail], [data-surface], button, a, p, img'
/** The page fades out so far above every composer. */
const LEAST_PX = 30
const FIGURE_PX = 94
/** So much is free over every composer. */
const SCARCELY_FREE_PX = 48
const STEP_PX = 6
/** Where head and shoulders are, from the right. */
const COLUMNS = [24, 42, 60, 78]

function freeHeight(stage: Element): number {
  const { right, bottom } = stage.getBoundingClientRect()
  const isTaken = (x: number, y: number) => {
    const there = document.elementsFromPoint?.(right - x, bottom - y).filter((element) => !stage.contains(element))
    // What the composer holds above its field leaves the figure a place, and nothing is seen behind it.
    if (!there || there[0]?.closest('[data-chat-dock]')) return false
    return there.some((element) => {
      const content = element.closest(CONTENT)
      return content !== null && !content.contains(stage)
    })
  }
  for (let y = LEAST_PX + STEP_PX; y < FIGURE_PX; y += STEP_PX)
    if (COLUMNS.some((x) => isTaken(x, y))) return y - STEP_PX
  return FIGURE_PX
}

interface FreeHeightOptions {
  stage: RefObject<Element | null>
  /** Around the whole composer. */
  dock: Element | null
  isHere: boolean
  isUp: boolean
  /** An answer comes, and grows down to the figure. */
  isGrowing: boolean
}

/** How far the figure may come up, in pixels, without covering what can be read or tapped. */
export function useFreeHeight({ stage, dock, isHere, isUp, isGrowing }: FreeHeightOptions): number {
  const [free, setFree] = useState(LEAST_PX)
  useEffect(() => {
    if (!isHere || !dock) return undefined
    return whenPageRests(() => stage.current && setFree(freeHeight(stage.current)), dock)
    // What came in the end may have moved nothing else.
  }, [stage, dock, isHere, isUp, isGrowing])
  return isGrowing ? SCARCELY_FREE_PX : free
}
