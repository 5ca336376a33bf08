import { useEffect, useRef, type RefObject } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { prefersReducedMotion, REDUCED_MOTION_QUERY } from '@/ui/layout/reducedMotion'
import { watchMediaQuery } from '@/ui/layout/watchMediaQuery'
import { relaxSky, type Sky, type SkyStar } from './starSky'

const STEP_MS = 1000 / 30
const SETTLED_STEPS = 30
const MAX_STEPS = 900
/** A phone can't animate more stars than this. If there are more, they stay at their initial positions. */
export const MAX_DRIFTING_STARS = 300

/**
 * Animates the stars of the overview until they have reached their final positions. It changes the SVG elements
 * directly and stops when all are at rest.
 */
export function useSkySimulation(canvas: RefObject<HTMLElement | null>, sky: Sky, isOverview: boolean): void {
  const { visible } = usePageActivity()
  const drift = useRef<{ of: Sky; stars: SkyStar[] }>(undefined)
  useEffect(() => {
    // When the user returns from a domain, the animation starts again.
    if (!isOverview) drift.current = undefined
    if (!isOverview || !visible || sky.stars.length > MAX_DRIFTING_STARS) return undefined
    if (drift.current?.of !== sky) drift.current = { of: sky, stars: sky.stars.map((star) => ({ ...star })) }
    return drawDrift(canvas.current!, { ...sky, stars: drift.current.stars })
  }, [canvas, sky, isOverview, visible])
}

/** Returns a function that stops the animation. */
function drawDrift(canvas: HTMLElement, sky: Sky): () => void {
  const drawn = new Map(
    [...canvas.querySelectorAll<SVGGElement>('[data-star-id]')].map((group) => [group.dataset.starId, group]),
  )
  const write = () => {
    for (const { id, x, y } of sky.stars) drawn.get(id)?.setAttribute('transform', `translate(${x} ${y})`)
  }
  write()
  let settled = 0
  let steps = 0
  let lastAt = 0
  let frame = 0
  const step = (now: number) => {
    if (now - lastAt >= STEP_MS) {
      lastAt = now
      settled = relaxSky(sky) ? settled + 1 : 0
      steps += 1
      write()
    }
    if (settled < SETTLED_STEPS && steps < MAX_STEPS) frame = requestAnimationFrame(step)
  }
  let isInView = false
  const follow = () => {
    cancelAnimationFrame(frame)
    const isMoving = isInView && !prefersReducedMotion()
    canvas.dataset.animate = String(isMoving)
    if (isMoving && settled < SETTLED_STEPS && steps < MAX_STEPS) frame = requestAnimationFrame(step)
  }
  const nearness = new IntersectionObserver((entries) => {
    isInView = entries.at(-1)!.isIntersecting
    follow()
  })
  nearness.observe(canvas)
  const stopWatching = watchMediaQuery(REDUCED_MOTION_QUERY, follow)
  return () => {
    cancelAnimationFrame(frame)
    canvas.dataset.animate = 'false'
    nearness.disconnect()
    stopWatching()
  }
}
