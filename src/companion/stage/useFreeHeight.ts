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
  const isTaken = (x: number, y: number) =>
    document.elementsFromPoint?.(right - x, bottom - y).some((element) => {
      const content = element.closest(CONTENT)
      return content !== null && !content.closest('[data-chat-dock]') && !content.contains(stage)
    })
  for (let y = LEAST_PX + STEP_PX; y < FIGURE_PX; y += STEP_PX)
    if (COLUMNS.some((x) => isTaken(x, y))) return y - STEP_PX
  return FIGURE_PX
}

const MAY_MOVE_THE_PAGE = ['scroll', 'click', 'keyup', 'resize'] as const
const MOVED_MS = 100
/** What the server knows is in the list by now. */
const LOADED_MS = 1_500

/** How far the figure may come up, in pixels, without covering what can be read or tapped. */
export function useFreeHeight(stage: RefObject<Element | null>, isHere: boolean, isUp: boolean): number {
  const [free, setFree] = useState(LEAST_PX)
  useEffect(() => {
    if (!isHere) return undefined
    const look = () => stage.current && setFree(freeHeight(stage.current))
    let moved = setTimeout(look)
    const loaded = setTimeout(look, LOADED_MS)
    const lookAfterwards = () => {
      clearTimeout(moved)
      moved = setTimeout(look, MOVED_MS)
    }
    for (const type of MAY_MOVE_THE_PAGE)
      window.addEventListener(type, lookAfterwards, { capture: true, passive: true })
    return () => {
      clearTimeout(moved)
      clearTimeout(loaded)
      for (const type of MAY_MOVE_THE_PAGE) window.removeEventListener(type, lookAfterwards, { capture: true })
    }
  }, [stage, isHere, isUp])
  return free
}
