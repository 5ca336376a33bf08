/** Pictures, clips and spoken lines that belong to a course alone: they stand in no list of the drive. */
import type { Context } from 'hono'
import { mediaOf, mediaUrl, type MediaFields } from '../../media.ts'
import type { World } from '../../World.ts'

const TYPE = 'course'

type CourseFile = Pick<MediaFields, 'filename' | 'mimeType' | 'duration' | 'coverId'>

export async function keepFile(
  world: World,
  userId: string,
  bytes: Uint8Array<ArrayBuffer>,
  fields: CourseFile,
): Promise<string> {
  const { id } = mediaOf(world).insert(userId, { ...fields, type: TYPE, size: bytes.length })
  await world.files.write(id, bytes)
  return id
}

/** A copy outlives the file that it was made of. Nothing where that is gone, or was never the owner's. */
export async function copyFile(
  world: World,
  ownerId: string,
  id: string | null | undefined,
  userId: string,
): Promise<string | null> {
  const media = mediaOf(world).find(ownerId, id ?? '')
  const bytes = media && (await world.files.read(media.id))
  if (!bytes) return null
  const { filename, mimeType, duration } = media
  return keepFile(world, userId, bytes, {
    filename,
    mimeType,
    duration,
    coverId: await copyFile(world, ownerId, media.coverId, userId),
  })
}

/** What the user uploaded to the drive stays there. */
export function removeFile(world: World, userId: string, id: string | null | undefined): void {
  const media = mediaOf(world).find(userId, id ?? '')
  if (media?.type !== TYPE) return
  removeFile(world, userId, media.coverId)
  mediaOf(world).remove(media)
  void world.files.remove(media.id)
}

export function urlOf(world: World, c: Context, userId: string, id: string | null | undefined): string | null {
  const media = mediaOf(world).find(userId, id ?? '')
  return media && !media.deletedAt ? mediaUrl(world, c, media.id) : null
}
