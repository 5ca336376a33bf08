import { Hono } from 'hono'
import type { CardMaker } from '../assistant/newRecords.ts'
import { playTune } from '../assistant/playTune.ts'
import { mediaOf, mediaUrlAt } from '../media.ts'
import { linkPreviewRoutes } from '../resources/linkPreview.ts'
import { videoFrameRoutes, videoRoutes } from '../resources/videos.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

/** A card with a file of the user's own, which can be played. */
const soundCard =
  (type: 'audio' | 'music', filename: string, duration: number, more: object = {}): CardMaker =>
  ({ world, turn }) => {
    const bytes = playTune(duration)
    const file = { type: 'audio', mimeType: 'audio/wav', filename, size: bytes.length, duration, ...more }
    const { id } = mediaOf(world).insert(turn.userId, file)
    void world.files.write(id, bytes)
    // The card keeps this address for good, so it must outlast the usual day.
    const card = { ...file, type, id, url: mediaUrlAt(world, turn.origin, id, 3650) }
    return { event: `${type}_created`, card }
  }

export const sound: ServerFeature = {
  openRoutes: videoFrameRoutes,
  routes: (world) => new Hono<SignedIn>().route('/', videoRoutes(world)).route('/', linkPreviewRoutes()),
  cards: {
    audio: soundCard('audio', '海浪.wav', 24),
    music: soundCard('music', '退潮.wav', 96, { title: '退潮', artist: '小汐' }),
  },
}
