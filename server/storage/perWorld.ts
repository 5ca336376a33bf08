import type { World } from '../World.ts'

/** What a server knows for as long as it runs. Each has its own: in tests many run in one process. */
export function perWorld<T>(begin: () => T): (world: World) => T {
  const known = new WeakMap<World, T>()
  return (world) => {
    const kept = known.get(world) ?? begin()
    known.set(world, kept)
    return kept
  }
}
