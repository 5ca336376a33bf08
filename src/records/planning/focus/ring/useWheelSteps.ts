import { useEffect, useEffectEvent, type RefObject } from 'react'

/** A notch of a wheel is longer. A trackpad sends many short ways, which add up to it. */
const STEP_PIXELS = 40

/** One step for each notch of the wheel, up for more. The page below does not scroll meanwhile. */
export function useWheelSteps(target: RefObject<HTMLElement | null>, onStep: (step: 1 | -1) => void): void {
  const step = useEffectEvent(onStep)
  useEffect(() => {
    const element = target.current
    let way = 0
    const turn = (event: WheelEvent) => {
      event.preventDefault()
      way += event.deltaY || event.deltaX
      if (Math.abs(way) < STEP_PIXELS && event.deltaMode === WheelEvent.DOM_DELTA_PIXEL) return
      step(way < 0 ? 1 : -1)
      way = 0
    }
    // React's own listener may not keep the page from scrolling.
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

/** How far a key moves a value; undefined for keys that mean something else. */
export const keyStep = (key: string): number | undefined => KEY_STEPS[key]
