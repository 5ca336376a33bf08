import { allMediaOf } from '../media.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/** An upload that has started. Its parts are files named after its id and their number. */
interface PendingUpload {
  kind: 'direct' | 'multipart'
  parts: number[]
}

/**
 * An upload counts as abandoned after a day, not earlier: a large file may take hours on a slow connection, and a
 * direct upload shows no progress meanwhile.
 */
const ABANDONED_AFTER_MS = 24 * 3600_000

export const pendingUploadsOf = (world: World) => world.records.table<PendingUpload>('pendingUploads')

/**
 * Removes the upload and its parts. After a successful upload, the complete file has a record of its own and is kept.
 */
export async function endUpload(world: World, upload: PendingUpload & Stored): Promise<void> {
  pendingUploadsOf(world).remove(upload)
  const { id, parts } = upload
  if (!allMediaOf(world).findOfAnyUser(id)) await world.files.remove(id)
  await Promise.all(parts.map((number) => world.files.remove(`${id}.${number}`)))
}

/** Removes abandoned uploads, which would fill the disk. */
export function sweepPendingUploads(world: World, now: number): void {
  for (const upload of pendingUploadsOf(world).ofAllUsers())
    if (Date.parse(upload.updatedAt) + ABANDONED_AFTER_MS < now) void endUpload(world, upload)
}
