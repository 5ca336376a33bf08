/** Pictures, clips and announcements that belong to a course only. They are not listed in the drive. */
import type { Context } from 'hono'
import { allMediaOf, mediaOf, mediaUrl, privateIds, type MediaFields } from '../../media.ts'
import type { World } from '../../World.ts'

const TYPE = 'course'

type CourseFile = Pick<MediaFields, 'filename' | 'mimeType' | 'duration' | 'coverId' | 'copyOf'>

export async function saveCourseFile(
  world: World,
  userId: string,
  bytes: Uint8Array<ArrayBuffer>,
  fields: CourseFile,
): Promise<string> {
  const { id } = mediaOf(world).insert(userId, { ...fields, type: TYPE, size: bytes.length })
  await world.files.write(id, bytes)
  return id
}

/**
 * Copies a file, so that a course keeps it when the original is deleted. Returns null if the original is deleted or
 * private, or doesn't belong to `ownerId`.
 *
 * When a user makes a file private, this user's copies of it become private, too. The copy of a clip becomes private
 * together with the video that the clip was cut from: pass the id of that video as `copyOf`.
 */
export async function copyCourseFile(
  world: World,
  ownerId: string,
  id: string | null | undefined,
  userId: string,
  copyOf?: string,
): Promise<string | null> {
  const media = mediaOf(world).find(ownerId, id ?? '')
  const bytes = media && (await world.files.read(media.id))
  if (!bytes) return null
  const { filename, mimeType, duration } = media
  const source = copyOf ?? media.copyOf ?? media.id
  const coverId = await copyCourseFile(world, ownerId, media.coverId, userId, source)
  // The file may have become private while it was read.
  if (privateIds(world, ownerId, [media.id, source]).length) return null
  const fields = { filename, mimeType, duration, coverId, copyOf: ownerId === userId ? source : undefined }
  return saveCourseFile(world, userId, bytes, fields)
}

/** Only removes files that belong to a course. What the user has uploaded to the drive stays. */
export function removeCourseFile(world: World, userId: string, id: string | null | undefined): void {
  const media = allMediaOf(world).find(userId, id ?? '')
  if (media?.type !== TYPE) return
  removeCourseFile(world, userId, media.coverId)
  allMediaOf(world).remove(media)
  void world.files.remove(media.id)
}

export function courseFileUrl(world: World, c: Context, userId: string, id: string | null | undefined): string | null {
  const media = mediaOf(world).find(userId, id ?? '')
  return media && !media.deletedAt ? mediaUrl(world, c, media.id) : null
}
