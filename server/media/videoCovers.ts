/** Pictures of videos for lists. They are made after the upload, one after the other. */
import { randomUUID } from 'node:crypto'
import { isDiskFull, Refusal } from '../http/refusals.ts'
import { allMediaOf, mediaOf, type Media } from '../media.ts'
import { isLiving } from '../resources/trash.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import type { Bytes, Pieces } from '../storage/FileStore.ts'
import type { World } from '../World.ts'
import { readPieces } from './mediaFiles.ts'
import { runFfmpeg } from './runFfmpeg.ts'

const working = new WeakSet<World>()
/** Known after the first try: what can't be made is not waited for. */
let isProgramMissing = false

/** Videos that this process tries no more. On a full disk their records can't say so. */
const failed = new Set<string>()

const lacksCover = (media: Media) =>
  media.type === 'video' &&
  isLiving(media) &&
  media.coverId === undefined &&
  !failed.has(media.id) &&
  (media.coverDueAt !== undefined || !isProgramMissing)

export function coversToCome(world: World, userId: string) {
  const pending = mediaOf(world).all(userId).filter(lacksCover).length
  return { pending, running: Math.min(pending, 1) }
}

/** Begins with the next video that has none, unless one is being made. */
export async function makeNextCover(world: World, now: number): Promise<void> {
  if (working.has(world)) return
  const isDue = (media: Media) => lacksCover(media) && (media.coverDueAt ?? 0) <= now
  const video = mediaOf(world).everyone().find(isDue)
  if (!video) return
  working.add(world)
  try {
    const bytes = video.coverDueAt ? drawPicture() : await takeFrame(() => readPieces(world, video.id))
    const fields = { type: 'thumbnail', filename: 'cover', mimeType: video.coverDueAt ? 'image/png' : 'image/jpeg' }
    const id = randomUUID()
    await world.files.write(id, bytes)
    // Deleted meanwhile, or private: no picture of it may stay.
    if (!mediaOf(world).find(video.userId, video.id)) return await world.files.remove(id)
    mediaOf(world).insert(video.userId, { ...fields, id, size: bytes.length })
    mediaOf(world).update(video, { coverId: id })
  } catch (failure) {
    if (failure instanceof Refusal && failure.code === 'NOT_INSTALLED') isProgramMissing = true
    else {
      failed.add(video.id)
      // With more room the next start makes it.
      if (!isDiskFull(failure)) mediaOf(world).update(video, { coverId: null })
    }
  } finally {
    working.delete(world)
  }
}

/** Some videos are over before their first second. */
export async function takeFrame(open: () => Promise<Uint8Array | Pieces>, second = 1): Promise<Bytes> {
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
