/** Transcripts of the user's videos and audio tracks, sentence by sentence. */
import { mediaOf, type Media } from '../media.ts'
import { shareRunningJobs } from '../queues.ts'
import { findNotDeleted } from '../resources/trash.ts'
import { transcribeMedia, type Transcript } from '../services/Recognition.ts'
import type { World } from '../World.ts'

/** For audio tracks, `videoId` is the id of the track. */
export const subtitlesOf = (world: World) => world.records.table<Transcript & { videoId: string }>('videoSubtitles')

export const subtitleOf = (world: World, { userId, id }: Media) =>
  subtitlesOf(world)
    .all(userId)
    .find(({ videoId }) => videoId === id)

/** Called when the file is deleted or encrypted, because the transcript contains everything that was said in it. */
export function removeSubtitle(world: World, media: Media): void {
  const subtitle = subtitleOf(world, media)
  if (subtitle) subtitlesOf(world).remove(subtitle)
}

export const describeSubtitle = ({ text, segments }: Transcript = { text: '', segments: [] }) => ({
  hasSubtitle: text !== '',
  text,
  segments,
})

const writing = shareRunningJobs<Transcript>()

/** Transcribing may take minutes, so all requests for the same file share one run. */
export const writeSubtitle = (world: World, media: Media): Promise<Transcript> =>
  writing(media.id, async () => {
    const heard = await transcribeMedia(world, media)
    // Looked up again, because the file may have become private meanwhile.
    const { userId, id } = findNotDeleted(mediaOf(world), media.userId, media.id, '文件')
    const before = subtitleOf(world, media)
    if (before) subtitlesOf(world).update(before, heard)
    else subtitlesOf(world).insert(userId, { videoId: id, ...heard })
    return heard
  })
