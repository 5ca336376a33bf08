/** The public space: copies of courses that everybody with the link can see and import. */
import { randomBytes } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { accountsOf } from '../../accounts/accounts.ts'
import { notFound } from '../../http/errors.ts'
import { asText, readBody } from '../../http/readRequest.ts'
import { mediaOf } from '../../media.ts'
import { sendFile } from '../../media/mediaFiles.ts'
import { findOwn, insertOnce } from '../../resources/collection.ts'
import { findNotDeleted } from '../../resources/trash.ts'
import type { SignedIn } from '../../session.ts'
import type { Stored } from '../../storage/RecordStore.ts'
import type { World } from '../../World.ts'
import { copyCourseFile } from './courseFiles.ts'
import {
  coursesOf,
  deleteUnusedFiles,
  describeCourse,
  plannedSecondsOf,
  sharesOf,
  type CourseFields,
  type ShareFields,
  type Step,
} from './courses.ts'

type Share = ShareFields & Stored

const findShare = (world: World, token: string): Share | undefined =>
  sharesOf(world)
    .ofAllUsers()
    .find((share) => share.token === token)

/** Copies a course of `ownerId` for `userId`, with its files. */
async function copyCourse(
  world: World,
  ownerId: string,
  course: ShareFields['course'],
  userId: string,
): Promise<ShareFields['course']> {
  const copy = (id: string | null | undefined, of?: string) => copyCourseFile(world, ownerId, id, userId, of)
  const { title, description, category, restSeconds } = course
  const steps: Step[] = []
  for (const { clip, drawnAt: _drawnAt, spoken, ...step } of course.steps) {
    const mediaFileId = await copy(step.mediaFileId, clip?.fileId === step.mediaFileId ? clip?.sourceFileId : undefined)
    const voice = spoken && (await copy(spoken.fileId))
    steps.push({
      ...step,
      mediaFileId,
      mediaType: mediaFileId ? step.mediaType : null,
      spoken: voice ? { text: spoken.text, fileId: voice } : undefined,
    })
  }
  const coverFileId = await copy(course.coverFileId)
  return { title, description, category, restSeconds, coverFileId, steps }
}

function withdraw(world: World, share: Share): void {
  sharesOf(world).remove(share)
  deleteUnusedFiles(world, share.userId, share.course)
}

export function sharingRoutes(world: World) {
  const shares = sharesOf(world)
  const shareOf = (userId: string, planId: string) => shares.all(userId).find((share) => share.planId === planId)
  return new Hono<SignedIn>()
    .post('/workout/plans/:id/share', async (c) => {
      const { userId } = c.var
      const course = findNotDeleted(coursesOf(world), userId, c.req.param('id'), '课程')
      const copy = await copyCourse(world, userId, course, userId)
      const known = shareOf(userId, course.id)
      if (known) {
        shares.update(known, { course: copy })
        deleteUnusedFiles(world, userId, known.course)
        return c.json({ token: known.token })
      }
      const token = randomBytes(18).toString('base64url')
      shares.insert(userId, { planId: course.id, token, importCount: 0, course: copy })
      return c.json({ token }, 201)
    })
    .delete('/workout/plans/:id/share', (c) => {
      const share = shareOf(c.var.userId, c.req.param('id'))
      if (share) withdraw(world, share)
      return c.json({ message: 'ok' })
    })
    .delete('/public-shares/:id', (c) => {
      withdraw(world, findOwn(shares, c.var.userId, c.req.param('id'), '分享'))
      return c.json({ message: 'ok' })
    })
    .get('/workout/shares', (c) =>
      c.json(
        shares
          .all(c.var.userId)
          .reverse()
          .map((share) => ({
            id: share.id,
            token: share.token,
            title: share.course.title,
            subtitle: share.course.category,
            coverUrl: publicFile(world, c, share, share.course.coverFileId),
            importCount: share.importCount,
          })),
      ),
    )
    .post('/workout/import', async (c) => {
      const { token, clientId } = await readBody(c)
      const { userId } = c.var
      const known = coursesOf(world)
        .all(userId)
        .find((course) => clientId && course.clientId === clientId)
      if (known) return c.json(describeCourse(world, c, known))
      const share = findShare(world, asText(token))
      if (!share) throw notFound('分享已失效或')
      const copy = await copyCourse(world, share.userId, share.course, userId)
      const fields: CourseFields = {
        ...copy,
        clientId: asText(clientId) || undefined,
        rewardItemId: null,
        musicFileId: null,
      }
      const { record } = insertOnce(coursesOf(world), userId, fields)
      // The share may have been withdrawn during the copy.
      if (shares.find(share.userId, share.id)) shares.update(share, { importCount: share.importCount + 1 })
      return c.json(describeCourse(world, c, record), 201)
    })
}

/** This URL works as long as the course is shared. A signed URL would still work for weeks after that. */
const publicFile = (world: World, c: Context, { userId, token }: Share, id: string | null | undefined) =>
  mediaOf(world).find(userId, id ?? '') ? `${new URL(c.req.url).origin}/api/workout/share/${token}/files/${id}` : null

export function openSharingRoutes(world: World) {
  return new Hono()
    .get('/workout/share/:token', (c) => {
      const share = findShare(world, c.req.param('token'))
      if (!share) return c.json(null)
      const { importCount, course, userId } = share
      const urlOf = (id: string | null | undefined) => publicFile(world, c, share, id)
      const coverOf = (id: string | null) => mediaOf(world).find(userId, id ?? '')?.coverId
      const { title, category, description, coverFileId, steps } = course
      return c.json({
        title,
        category,
        description,
        coverUrl: urlOf(coverFileId),
        authorName: accountsOf(world).find(userId)?.username ?? '',
        stepCount: steps.length,
        plannedSeconds: plannedSecondsOf(course),
        importCount,
        steps: steps.map((step) => ({
          title: step.title,
          type: step.type,
          durationSeconds: step.durationSeconds,
          reps: step.reps,
          sets: step.sets,
          restSeconds: step.restSeconds ?? course.restSeconds,
          instruction: step.instruction,
          aiDetail: step.aiDetail,
          mediaType: step.mediaType,
          mediaUrl: urlOf(step.mediaFileId),
          mediaThumbnailUrl: urlOf(coverOf(step.mediaFileId)),
        })),
      })
    })
    .get('/workout/share/:token/files/:id', async (c) => {
      const share = findShare(world, c.req.param('token'))
      const shown = share?.course.steps.map(({ mediaFileId }) => mediaFileId) ?? []
      const covers = shown.map((id) => mediaOf(world).find(share!.userId, id ?? '')?.coverId)
      const file = mediaOf(world).find(share?.userId ?? '', c.req.param('id'))
      if (!file || ![...shown, ...covers, share?.course.coverFileId].includes(file.id)) throw notFound('文件')
      return sendFile(world, c, file.id, 'no-cache')
    })
}
