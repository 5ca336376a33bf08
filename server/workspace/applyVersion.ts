import { ApiError } from '../http/errors.ts'
import { findOwn } from '../resources/collection.ts'
import type { World } from '../World.ts'
import { liveOf, liveVersion, versionsOf } from './versions.ts'

/**
 * Makes a version live. Refuses when another device or request has changed the workspace that the user was looking at.
 */
export function applyVersion(
  world: World,
  userId: string,
  asked: { versionId: string; expectedVersionId: string | null },
) {
  const version = findOwn(versionsOf(world), userId, asked.versionId, '这个版本')
  const live = liveVersion(world, userId)
  // The request was repeated, because the response to the first one was lost.
  if (live?.id === version.id) return
  if ((live?.id ?? null) !== asked.expectedVersionId)
    throw new ApiError(409, '工作台刚在别处更新过，刷新后再应用', 'WORKSPACE_CHANGED')
  versionsOf(world).update(version, { wasApplied: true })
  liveOf(world).change(userId, { versionId: version.id })
}
