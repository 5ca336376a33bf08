import { Refusal } from '../answers.ts'
import { findOwn } from '../resources/collection.ts'
import type { World } from '../World.ts'
import { generationsOf } from './generations.ts'
import { liveOf, liveVersion, versionsOf } from './versions.ts'

/** Refuses when another device, or a request that was applied meanwhile, has changed what the user was looking at. */
export function applyVersion(
  world: World,
  userId: string,
  asked: { versionId: string; expectedVersionId: string | null },
) {
  const version = findOwn(versionsOf(world), userId, asked.versionId, '这个版本')
  const live = liveVersion(world, userId)
  // The answer to the first try was lost.
  if (live?.id === version.id) return
  if ((live?.id ?? null) !== asked.expectedVersionId)
    throw new Refusal(409, '工作台刚在别处更新过，刷新后再应用', 'WORKSPACE_CHANGED')
  liveOf(world).change(userId, { versionId: version.id })

  const generations = generationsOf(world)
  for (const generation of generations.all(userId)) {
    const result = generation.versionId && versionsOf(world).find(userId, generation.versionId)
    if (!result) continue
    if (result.id === version.id) generations.update(generation, { status: 'applied' })
    else if (result.createdAt < version.createdAt && ['ready', 'applied'].includes(generation.status))
      generations.update(generation, { status: 'superseded' })
  }
}
