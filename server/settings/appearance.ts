/** The look that follows the account, as the app sends it. */
import { ownRecord } from '../storage/ownRecord.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

type Look = Fields | null

export const appearanceOf = (world: World) =>
  ownRecord<{ theme: Look; companion?: unknown }>(world, 'appearance', { theme: null, companion: null })

/** What 小汐 put on last, and what was worn before. */
const lastChange = (world: World) => ownRecord<{ worn?: Look; before?: Look }>(world, 'lookChange', {})

export function wear(world: World, userId: string, changes: Fields): void {
  const appearance = appearanceOf(world)
  const { theme: before } = appearance.read(userId)
  const worn = { ...before, ...changes }
  if (isSame(worn, before)) return
  appearance.change(userId, { theme: worn })
  lastChange(world).change(userId, { worn, before })
}

/** Not once the user has chosen another look by hand: that is undone on their device. */
export function canTakeOff(world: World, userId: string): boolean {
  const { worn } = lastChange(world).read(userId)
  return !!worn && isSame(worn, appearanceOf(world).read(userId).theme)
}

export function takeOff(world: World, userId: string): void {
  const { before = null } = lastChange(world).read(userId)
  appearanceOf(world).change(userId, { theme: before })
  lastChange(world).change(userId, { worn: null })
}

const isSame = (one: Look, other: Look) => JSON.stringify(one) === JSON.stringify(other)
