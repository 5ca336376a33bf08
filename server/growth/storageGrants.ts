/** Storage space that an account has earned in addition to the free space. */
import type { World } from '../World.ts'

export const MB = 1024 * 1024

const grantsOf = (world: World) => world.records.table<{ bytes: number; label: string }>('storageGrants')

export const grantStorage = (world: World, userId: string, bytes: number, label: string): void =>
  void grantsOf(world).insert(userId, { bytes, label })

export const grantedStorage = (world: World, userId: string): number =>
  grantsOf(world)
    .all(userId)
    .reduce((sum, { bytes }) => sum + bytes, 0)
