import { useEffect, useState, type RefObject } from 'react'
import { whenPageRests } from './whenPageRests'

const CONTROLS = 'button, a, input, select, textarea, [role=button]'
const STEP_PX = 4
const FARTHEST_PX = 120

function freeStep(place: Element): number {
  const { left, right, bottom, width, height } = place.getBoundingClientRect()
  const isInTheWay = (element: Element, y: number) => {
    const box = place.contains(element) ? null : element.closest(CONTROLS)?.getBoundingClientRect()
    // A wide one can be pressed beside what covers its end. The area for fingers around a small one may be shared.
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
 * How far something that floats over a page stands above its place, in pixels, so that it covers no button. The place
 * itself never moves: measured from where the thing stands, each step would ask for the next.
 */
export function useStepUp(place: RefObject<Element | null>, isShown: boolean): number {
  const [step, setStep] = useState(0)
  useEffect(
    // A page that is leaving has taken the place with it.
    () => (isShown ? whenPageRests(() => place.current && setStep(freeStep(place.current))) : undefined),
    [place, isShown],
  )
  return step
}
