import { useEffect, useState, type RefObject } from 'react'
import { watchPageLayout } from './watchPageLayout'

const CONTROLS = 'button, a, input, select, textarea, [role=button]'
const STEP_PX = 4
const FARTHEST_PX = 120

function freeStep(place: Element): number {
  const { left, right, bottom, width, height } = place.getBoundingClientRect()
  const isInTheWay = (element: Element, y: number) => {
    const box = place.contains(element) ? null : element.closest(CONTROLS)?.getBoundingClientRect()
    // A wide control isn't in the way, because the user can press it beside the floating element. Of a small control
    // only the visible box must stay free, not the larger touch area around it.
    return !!box && box.width < 3 * width && y > box.top && y < box.bottom
  }
  const isTaken = (y: number) =>
    [left + 2, right - 2].some((x) => document.elementsFromPoint?.(x, y).some((element) => isInTheWay(element, y)))
  let free = 0
  for (let up = 0; up <= FARTHEST_PX + height; up += STEP_PX) {
    if (isTaken(bottom - up)) free = up + STEP_PX
    else if (up - free >= height) return free
  }
  return 0
}

/**
 * How many pixels a floating element has to move up so that it covers no button. `place` is an element that stays at
 * the normal position: if the moved element itself were measured, each step would cause the next one.
 */
export function useOffsetAboveButtons(place: RefObject<Element | null>, isShown: boolean): number {
  const [step, setStep] = useState(0)
  useEffect(
    // `place` is empty once its page has been removed.
    () => (isShown ? watchPageLayout(() => place.current && setStep(freeStep(place.current))) : undefined),
    [place, isShown],
  )
  return step
}
