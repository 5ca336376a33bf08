import { useEffect, useState, type RefObject } from 'react'

const CONTENT = '[data-message-tail], [data-surface], button, a, p, img'
/** The page fades out so far above every composer. */
const LEAST_PX = 30
const FIGURE_PX = 94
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

const MAY_MOVE_THE_PAGE = ['scroll', 'click', 'keyup'] as const
const MOVED_MS = 100
/** What the server knows is in the list by now. */
const LOADED_MS = 1_500

interface FreeHeightOptions {
  stage: RefObject<Element | null>
  /** Around the whole composer. */
  dock: Element | null
  isHere: boolean
  isUp: boolean
}

/** How far the figure may come up, in pixels, without covering what can be read or tapped. */
export function useFreeHeight({ stage, dock, isHere, isUp }: FreeHeightOptions): number {
  const [free, setFree] = useState(LEAST_PX)
  useEffect(() => {
    if (!isHere || !dock) return undefined
    const look = () => stage.current && setFree(freeHeight(stage.current))
    let moved = setTimeout(look)
    const loaded = setTimeout(look, LOADED_MS)
    const lookAfterwards = () => {
      clearTimeout(moved)
      moved = setTimeout(look, MOVED_MS)
    }
    const sizes = new ResizeObserver(lookAfterwards)
    sizes.observe(dock)
    const options = { capture: true, passive: true }
    for (const type of MAY_MOVE_THE_PAGE) window.addEventListener(type, lookAfterwards, options)
    return () => {
      clearTimeout(moved)
      clearTimeout(loaded)
      sizes.disconnect()
      for (const type of MAY_MOVE_THE_PAGE) window.removeEventListener(type, lookAfterwards, options)
    }
  }, [stage, dock, isHere, isUp])
  return free
}
