/**
 * A live photo consists of two files: a picture, which is listed, and its companion video, which is moved and deleted
 * with it.
 */
import { allMediaOf, type Media } from '../media.ts'
import type { World } from '../World.ts'

export const companionOf = (world: World, { userId, livePhotoVideoId = '' }: Media): Media | undefined =>
  allMediaOf(world).find(userId, livePhotoVideoId)

/** The files to list: all but the companion videos. */
export function withoutCompanions(files: readonly Media[]): Media[] {
  const companions = new Set(files.map(({ livePhotoVideoId }) => livePhotoVideoId))
  return files.filter(({ id }) => !companions.has(id))
}

/**
 * The file and its companion video. If only one of them is in the trash, which earlier versions allowed, this returns
 * the file alone.
 */
export function withCompanion(world: World, file: Media): Media[] {
  const companion = companionOf(world, file)
  return companion && !companion.deletedAt === !file.deletedAt ? [file, companion] : [file]
}
