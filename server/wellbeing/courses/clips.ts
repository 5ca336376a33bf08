/** Demonstrations for steps of a course, cut out of longer videos. */
import { Hono } from 'hono'
import { badRequest, notFound } from '../../http/errors.ts'
import { asText, readBody } from '../../http/readRequest.ts'
import { mediaOf } from '../../media.ts'
import { readChunks } from '../../media/mediaFiles.ts'
import { runFfmpeg } from '../../media/runFfmpeg.ts'
import { takeFrame } from '../../media/videoCovers.ts'
import { findNotDeleted } from '../../resources/trash.ts'
import type { SignedIn } from '../../session.ts'
import type { World } from '../../World.ts'
import { courseFileUrl, removeCourseFile, saveCourseFile } from './courseFiles.ts'
import { coursesOf } from './courses.ts'

const AS_MP4 = [
  '-vf',
  'scale=trunc(min(1280\\,iw)/2)*2:-2',
  '-pix_fmt',
  'yuv420p',
  '-movflags',
  'frag_keyframe+empty_moov',
]

interface ClipRequest {
  sourceFileId: string
  startSec: number
  durationSec: number
}

export function clipRoutes(world: World) {
  const find = (userId: string, planId: string, stepId: string) => {
    const course = findNotDeleted(coursesOf(world), userId, planId, '课程')
    const step = course.steps.find(({ id }) => id === stepId)
    if (!step) throw notFound('动作')
    return { course, step }
  }
  return new Hono<SignedIn>()
    .get('/plans/:planId/steps/:stepId/clip-source', (c) => {
      const { userId } = c.var
      const { step } = find(userId, c.req.param('planId'), c.req.param('stepId'))
      const own = step.mediaType === 'video' ? step.mediaFileId : null
      const cut = step.clip && courseFileUrl(world, c, userId, step.clip.sourceFileId) ? step.clip : undefined
      const source = mediaOf(world).find(userId, cut?.sourceFileId ?? own ?? '')
      if (!source) return c.json({})
      return c.json({
        sourceFileId: source.id,
        sourceUrl: courseFileUrl(world, c, userId, source.id),
        sourceDuration: source.duration ?? 0,
        startSec: cut?.startSec ?? 0,
        durationSec: cut?.durationSec ?? 0,
      })
    })
    .post('/plans/:planId/steps/:stepId/clip', async (c) => {
      const { userId } = c.var
      const [planId, stepId] = [c.req.param('planId'), c.req.param('stepId')]
      const { step } = find(userId, planId, stepId)
      const { sourceFileId, startSec = 0, durationSec = 0 } = await readBody<ClipRequest>(c)
      const source = findNotDeleted(mediaOf(world), userId, asText(sourceFileId), '视频')
      if (!(startSec >= 0) || !(durationSec >= 1)) throw badRequest('选区太短，请重新选择')
      const bytes = await runFfmpeg(await readChunks(world, source.id), {
        before: ['-ss', String(startSec)],
        after: ['-t', String(durationSec), ...AS_MP4, '-f', 'mp4'],
      })
      const cover = await takeFrame(async () => bytes)
      const coverId = await saveCourseFile(world, userId, cover, { filename: 'cover', mimeType: 'image/jpeg' })
      const file = { filename: `${step.title}.mp4`, mimeType: 'video/mp4', duration: durationSec, coverId }
      const fileId = await saveCourseFile(world, userId, bytes, file)
      // Loaded again, because cutting takes a while, and the course may have been saved meanwhile.
      const now = find(userId, planId, stepId)
      const clip = { fileId, sourceFileId: source.id, startSec, durationSec }
      const media = { mediaFileId: fileId, mediaType: 'video' as const, clip, drawnAt: undefined }
      const steps = now.course.steps.map((each) => (each.id === stepId ? { ...each, ...media } : each))
      coursesOf(world).update(now.course, { steps })
      if (now.step.mediaFileId !== source.id) removeCourseFile(world, userId, now.step.mediaFileId)
      return c.json({ message: 'ok' })
    })
}
