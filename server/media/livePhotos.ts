/** A live photo is two files: the picture stands in lists, and its video goes wherever it goes. */
import { allMediaOf, type Media } from '../media.ts'
import type { World } from '../World.ts'

export const companionOf = (world: World, { userId, livePhotoVideoId = '' }: Media): Media | undefined =>
  allMediaOf(world).find(userId, livePhotoVideoId)

/** Those that stand in a list of these files. */
export function withoutCompanions(files: readonly Media[]): Media[] {
  const companions = new Set(files.map(({ livePhotoVideoId }) => livePhotoVideoId))
  return files.filter(({ id }) => !companions.has(id))
}

/** The file, and the video that goes with it. One that earlier versions left elsewhere stays a file by itself. */
export function withCompanion(world: World, file: Media): Media[] {
  const companion = companionOf(world, file)
  return companion && !companion.deletedAt === !file.deletedAt ? [file, companion] : [file]
}
