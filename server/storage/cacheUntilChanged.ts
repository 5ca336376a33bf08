import type { World } from '../World.ts'
import { perWorld } from './perWorld.ts'

/** Caches a result that is computed from a user's records, until one of them changes. */
export function cacheUntilChanged<T>(workOut: (world: World, userId: string) => T) {
  const resultsOf = perWorld(() => new Map<string, { result: T; changes: number }>())
  return (world: World, userId: string): T => {
    const results = resultsOf(world)
    const changes = world.records.changesOf(userId)
    const last = results.get(userId)
    if (last?.changes === changes) return last.result
    const result = workOut(world, userId)
    results.set(userId, { result, changes })
    return result
  }
}
