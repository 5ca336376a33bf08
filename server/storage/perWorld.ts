import type { World } from '../World.ts'

/**
 * A value that is kept in memory while the server runs. Each `World` has its own, because tests run many of them in one
 * process.
 */
export function perWorld<T>(begin: () => T): (world: World) => T {
  const known = new WeakMap<World, T>()
  return (world) => {
    const kept = known.get(world) ?? begin()
    known.set(world, kept)
    return kept
  }
}
