import { useEffect, useState, type RefObject } from 'react'
import { watchPageLayout } from './watchPageLayout'

const CONTROLS = 'button, a, input, select, textarea, [role=button]'
const STEP_PX = 4
const FARTHEST_PX = 120

function freeStep(place: Element): number {
  const { left, right, bottom, width, height } = place.getBoundingClientRect()
  const isInTheWay = (element: Element, y: number) => {
    const box = place.contains(element) ? null : element.closest(CONTROLS)?.getBoundingClientRect()
    // A wide control may be covered, because the user can still press it beside the floating element. The invisible
    // touch area around a small control may be covered too.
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
 * the normal position. The floating element itself can't be measured: after moving up it would cover no button, and
 * move back.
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
