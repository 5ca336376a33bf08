import { useEffect, useEffectEvent, type RefObject } from 'react'

/**
 * How far the user has to scroll to change the value by one step. One notch of a mouse wheel is enough. The short
 * distances that a trackpad sends are added up.
 */
const STEP_PIXELS = 40

/** Calls `onStep` for each notch of the mouse wheel: 1 for up, -1 for down. The page doesn't scroll meanwhile. */
export function useWheelSteps(target: RefObject<HTMLElement | null>, onStep: (step: 1 | -1) => void): void {
  const step = useEffectEvent(onStep)
  useEffect(() => {
    const element = target.current
    let distance = 0
    const turn = (event: WheelEvent) => {
      event.preventDefault()
      distance += event.deltaY || event.deltaX
      if (Math.abs(distance) < STEP_PIXELS && event.deltaMode === WheelEvent.DOM_DELTA_PIXEL) return
      step(distance < 0 ? 1 : -1)
      distance = 0
    }
    // React's own wheel listeners are passive, so they can't prevent the page from scrolling.
    element?.addEventListener('wheel', turn, { passive: false })
    return () => element?.removeEventListener('wheel', turn)
  }, [target])
}

const KEY_STEPS: Partial<Record<string, number>> = {
  ArrowUp: 1,
  ArrowRight: 1,
  ArrowDown: -1,
  ArrowLeft: -1,
  PageUp: 5,
  PageDown: -5,
}

/** How much a key changes a value; undefined for other keys than arrows, Page Up and Page Down. */
export const keyStep = (key: string): number | undefined => KEY_STEPS[key]
