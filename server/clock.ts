/** Runs the background work that no request starts: running and scheduled tasks, reminders. */
import { FEATURES } from './features.ts'
import type { World } from './World.ts'

const EVERY_MS = 1000

/** Lets every feature do what is due. An error in one feature doesn't stop the others. */
export function tick(world: World, now = Date.now()): void {
  for (const feature of FEATURES)
    try {
      feature.tick?.(world, now)
    } catch (error) {
      console.error('clock', error)
    }
}

export function startClock(world: World): () => void {
  const timer = setInterval(() => tick(world), EVERY_MS)
  return () => clearInterval(timer)
}
