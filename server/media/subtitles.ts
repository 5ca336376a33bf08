/** What is said in the user's films and tracks, sentence by sentence. */
import { mediaOf, type Media } from '../media.ts'
import { shareRunningJobs } from '../queues.ts'
import { findLiving } from '../resources/trash.ts'
import { hearMedia, type Heard } from '../services/Senses.ts'
import type { World } from '../World.ts'

/** Tracks too are kept by the name that films have here. */
export const subtitlesOf = (world: World) => world.records.table<Heard & { videoId: string }>('videoSubtitles')

export const subtitleOf = (world: World, { userId, id }: Media) =>
  subtitlesOf(world)
    .all(userId)
    .find(({ videoId }) => videoId === id)

/** With its file: what was said in it is as much the user's as the sound. */
export function removeSubtitle(world: World, media: Media): void {
  const subtitle = subtitleOf(world, media)
  if (subtitle) subtitlesOf(world).remove(subtitle)
}

export const describeSubtitle = ({ text, segments }: Heard = { text: '', segments: [] }) => ({
  hasSubtitle: text !== '',
  text,
  segments,
})

const writing = shareRunningJobs<Heard>()

/** Listens for minutes to a long one, and once for all who ask meanwhile. */
export const writeSubtitle = (world: World, media: Media): Promise<Heard> =>
  writing(media.id, async () => {
    const heard = await hearMedia(world, media)
    // It may have become private meanwhile.
    const { userId, id } = findLiving(mediaOf(world), media.userId, media.id, '文件')
    const before = subtitleOf(world, media)
    if (before) subtitlesOf(world).update(before, heard)
    else subtitlesOf(world).insert(userId, { videoId: id, ...heard })
    return heard
  })
