/** Routes for the video player: a frame, the sound alone, the transcript, and a description of the pictures. */
import { Hono } from 'hono'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { describeMedia, idOfKey, isSigned, mediaOf, privateIds } from '../media.ts'
import { findNotDeleted, isNotDeleted } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { readChunks } from './mediaFiles.ts'
import { runFfmpeg } from './runFfmpeg.ts'
import { describeSubtitle, subtitleOf, writeSubtitle } from './subtitles.ts'

const MP3_BYTES_A_SECOND = 16_000

/** Frames are loaded without a sign-in. The video's signed URL is the permission. */
export function videoFrameRoutes(world: World) {
  const routes = new Hono()
  // The app's base URL may already end in /api. Then the path of a request contains /api twice.
  for (const path of ['/oss/video-frame', '/api/oss/video-frame'])
    routes.get(path, async (c) => {
      const given = c.req.query('url') ?? ''
      const address = URL.canParse(given) ? new URL(given) : undefined
      const id = idOfKey(address?.pathname ?? '')
      const { searchParams } = address ?? {}
      if (!isSigned(world, id, searchParams?.get('Expires') ?? '', searchParams?.get('Signature') ?? ''))
        throw new ApiError(403, '不支持这个地址', 'FORBIDDEN')
      const width = Math.max(16, readNumber(c, 'w', 400, 1920))
      const picture = await runFfmpeg(await readChunks(world, id), {
        before: ['-ss', String(readNumber(c, 't', 1, 360_000))],
        after: ['-frames:v', '1', '-vf', `scale=${width}:-2`, '-f', 'mjpeg'],
      })
      return c.body(picture, 200, { 'Content-Type': 'image/jpeg', 'Cache-Control': 'private, max-age=86400' })
    })
  return routes
}

export function videoRoutes(world: World) {
  const media = mediaOf(world)
  const sounds = world.records.table<{ videoId: string; audioId: string }>('videoSounds')
  const findVideo = (userId: string, id: unknown) => findNotDeleted(media, userId, asText(id), '视频')
  const soundOf = (userId: string, videoId: string) => {
    const made = sounds.all(userId).find((each) => each.videoId === videoId)
    const sound = made && media.find(userId, made.audioId)
    return sound && isNotDeleted(sound) ? sound : undefined
  }
  return new Hono<SignedIn>()
    .get('/ai/video/:id/audio', (c) => {
      const sound = soundOf(c.var.userId, findVideo(c.var.userId, c.req.param('id')).id)
      return sound ? c.json(describeMedia(world, c, sound)) : c.body(null, 204)
    })
    .post('/upload/video/extract-audio', async (c) => {
      const { userId } = c.var
      const video = findVideo(userId, (await readBody(c)).videoFileId)
      if (!soundOf(userId, video.id)) {
        const after = ['-vn', '-ac', '2', '-b:a', '128k', '-f', 'mp3']
        const bytes = await runFfmpeg(await readChunks(world, video.id), { after })
        // Throws if the video has become private meanwhile.
        findVideo(userId, video.id)
        const filename = `${video.filename.replace(/\.[^.]*$/, '')}.mp3`
        const duration = video.duration || Math.round(bytes.length / MP3_BYTES_A_SECOND)
        const file = { type: 'audio', mimeType: 'audio/mpeg', filename, size: bytes.length, duration }
        const sound = media.insert(userId, file)
        await world.files.write(sound.id, bytes)
        sounds.insert(userId, { videoId: video.id, audioId: sound.id })
      }
      return c.json({ message: 'ok' }, 201)
    })
    .get('/ai/video/:id/subtitle', (c) => {
      const { userId } = c.var
      const id = c.req.param('id')
      // The player also sends this request for private videos. The response is empty then, not an error.
      const [isPrivate] = privateIds(world, userId, [id])
      return c.json(describeSubtitle(isPrivate ? undefined : subtitleOf(world, findVideo(userId, id))))
    })
    .post('/ai/video/transcribe', async (c) => {
      const video = findVideo(c.var.userId, (await readBody(c)).videoFileId)
      const known = subtitleOf(world, video)
      return c.json(describeSubtitle(known?.text ? known : await writeSubtitle(world, video)))
    })
    .post('/ai/video/analyze', async (c) => {
      const video = findVideo(c.var.userId, (await readBody(c)).videoFileId)
      if (video.type !== 'video') throw badRequest('不是视频')
      const seen = await world.describeImage(video)
      // Looked up again, because the video may have become private meanwhile.
      const { aiDescription, aiSegments } = findVideo(c.var.userId, video.id)
      if (!seen.description) return c.json({ description: aiDescription ?? '', segments: aiSegments ?? [] })
      media.update(video, { aiDescription: seen.description, aiSegments: seen.segments })
      return c.json(seen)
    })
}
