import { ApiError } from '../http/errors.ts'
import { findOwn } from '../resources/collection.ts'
import type { World } from '../World.ts'
import { liveOf, liveVersion, versionsOf } from './versions.ts'

/** Makes a version of the workspace live. Refuses if another version went live since the user opened the workspace. */
export function applyVersion(
  world: World,
  userId: string,
  asked: { versionId: string; expectedVersionId: string | null },
) {
  const version = findOwn(versionsOf(world), userId, asked.versionId, '这个版本')
  const live = liveVersion(world, userId)
  // The version is already live: the device got no response to its first request, and has sent it again.
  if (live?.id === version.id) return
  if ((live?.id ?? null) !== asked.expectedVersionId)
    throw new ApiError(409, '工作台刚在别处更新过，刷新后再应用', 'WORKSPACE_CHANGED')
  versionsOf(world).update(version, { wasApplied: true })
  liveOf(world).change(userId, { versionId: version.id })
}
