/** Cover images of videos, for lists. They are made after the upload, one at a time. */
import { randomUUID } from 'node:crypto'
import { ApiError, isDiskFull } from '../http/errors.ts'
import { allMediaOf, mediaOf, type Media } from '../media.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import type { Bytes, Chunks } from '../storage/FileStore.ts'
import type { World } from '../World.ts'
import { readChunks } from './mediaFiles.ts'
import { runFfmpeg } from './runFfmpeg.ts'

const working = new WeakSet<World>()
/** Set by the first try on a machine without ffmpeg. Lists then don't wait for covers that can't be made. */
let isProgramMissing = false

/**
 * Videos whose cover could not be made. While the disk is full, the server can't note this in their records. Without
 * this list, it would try the same videos again and again.
 */
const failed = new Set<string>()

const lacksCover = (media: Media) =>
  media.type === 'video' &&
  isNotDeleted(media) &&
  media.coverId === undefined &&
  !failed.has(media.id) &&
  (media.coverDueAt !== undefined || !isProgramMissing)

export function missingCovers(world: World, userId: string) {
  const pending = mediaOf(world).all(userId).filter(lacksCover).length
  return { pending, running: Math.min(pending, 1) }
}

/** Makes the next missing cover, unless one is already being made. */
export async function makeNextCover(world: World, now: number): Promise<void> {
  if (working.has(world)) return
  const isDue = (media: Media) => lacksCover(media) && (media.coverDueAt ?? 0) <= now
  const video = mediaOf(world).ofAllUsers().find(isDue)
  if (!video) return
  working.add(world)
  try {
    const bytes = video.coverDueAt ? drawPicture() : await takeFrame(() => readChunks(world, video.id))
    const fields = { type: 'thumbnail', filename: 'cover', mimeType: video.coverDueAt ? 'image/png' : 'image/jpeg' }
    const id = randomUUID()
    await world.files.write(id, bytes)
    // The video was deleted or became private meanwhile, so no picture of it may stay.
    if (!mediaOf(world).find(video.userId, video.id)) return await world.files.remove(id)
    mediaOf(world).insert(video.userId, { ...fields, id, size: bytes.length })
    mediaOf(world).update(video, { coverId: id })
  } catch (failure) {
    if (failure instanceof ApiError && failure.code === 'NOT_INSTALLED') isProgramMissing = true
    else {
      failed.add(video.id)
      // When the disk was full, the server tries again after its next start.
      if (!isDiskFull(failure)) mediaOf(world).update(video, { coverId: null })
    }
  } finally {
    working.delete(world)
  }
}

/** Takes the frame at `second`, or the first one when the video is shorter. */
export async function takeFrame(open: () => Promise<Uint8Array | Chunks>, second = 1): Promise<Bytes> {
  const after = ['-frames:v', '1', '-vf', 'scale=480:-2', '-f', 'mjpeg']
  return runFfmpeg(await open(), { before: ['-ss', String(second)], after }).catch(async () =>
    runFfmpeg(await open(), { after }),
  )
}

export function removeCover(world: World, { userId, coverId }: Media): void {
  const cover = coverId && allMediaOf(world).find(userId, coverId)
  if (!cover) return
  allMediaOf(world).remove(cover)
  void world.files.remove(cover.id)
}
