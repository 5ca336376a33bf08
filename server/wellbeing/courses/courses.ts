/** Workout courses as they are stored, and as the app gets them. */
import { randomUUID } from 'node:crypto'
import type { Context } from 'hono'
import { rewardItemsOf } from '../../growth/rewards.ts'
import { badRequest } from '../../http/errors.ts'
import { asText } from '../../http/readRequest.ts'
import { mediaOf } from '../../media.ts'
import type { Deletable } from '../../resources/trash.ts'
import type { Stored } from '../../storage/RecordStore.ts'
import type { World } from '../../World.ts'
import { courseFileUrl, removeCourseFile } from './courseFiles.ts'

export interface Step {
  id: string
  title: string
  type: 'time' | 'reps'
  prepSeconds: number
  /** The length of one set, or of one repetition if `type` is "reps". */
  durationSeconds: number
  reps: number | null
  sets: number
  /** The rest between two sets, or `null` for the usual rest of the course. */
  restSeconds: number | null
  mediaFileId: string | null
  mediaType: 'image' | 'video' | null
  instruction: string | null
  aiDetail: string | null
  voiceText: string | null
  /** The spoken announcement of the step: its text, and the file with its sound. */
  spoken?: { text: string; fileId: string }
  /** The part of a video that the step's clip was cut from. */
  clip?: { fileId: string; sourceFileId: string; startSec: number; durationSec: number }
  /** The time at which the assistant's picture for the step will be ready. Undefined if no picture is being drawn. */
  drawnAt?: number
}

export interface CourseFields extends Deletable {
  clientId?: string
  title: string
  description: string | null
  category: string | null
  restSeconds: number
  coverFileId: string | null
  rewardItemId: string | null
  musicFileId: string | null
  steps: Step[]
}
export type Course = CourseFields & Stored

export interface SessionFields {
  clientId?: string
  planId: string
  todoId: string | null
  date: string
  plannedSeconds: number
  actualSeconds: number
  completedSteps: number
  totalSteps: number
  completed: boolean
}

export const coursesOf = (world: World) => world.records.table<CourseFields>('workoutPlans')
export const sessionsOf = (world: World) => world.records.table<SessionFields>('workoutSessions')

const between = (value: unknown, least: number, most: number, otherwise: number): number =>
  typeof value === 'number' && Number.isFinite(value) ? Math.min(most, Math.max(least, Math.round(value))) : otherwise

const textOrNull = (value: unknown, most: number): string | null => asText(value).trim().slice(0, most) || null

/**
 * Reads a step that a client sends. If the client leaves out the fields for the picture or video, the step keeps its
 * old one.
 */
export function readStep(body: Partial<Step>, known?: Step): Step {
  const title = asText(body.title).trim().slice(0, 30)
  if (!title) throw badRequest('动作需要一个名称')
  const type = body.type === 'reps' ? 'reps' : 'time'
  const { mediaFileId = known?.mediaFileId ?? null, mediaType = known?.mediaType ?? null } = body
  return {
    id: known?.id ?? randomUUID(),
    title,
    type,
    prepSeconds: between(body.prepSeconds, 0, 30, 0),
    durationSeconds: between(body.durationSeconds, 1, type === 'reps' ? 60 : 3659, type === 'reps' ? 3 : 30),
    reps: type === 'reps' ? between(body.reps, 1, 200, 1) : null,
    sets: between(body.sets, 1, 20, 1),
    restSeconds: typeof body.restSeconds === 'number' ? between(body.restSeconds, 0, 300, 0) : null,
    mediaFileId,
    mediaType: mediaFileId ? mediaType : null,
    instruction: textOrNull(body.instruction, 200),
    aiDetail: textOrNull(body.aiDetail, 2000),
    voiceText: textOrNull(body.voiceText, 50),
    spoken: known?.spoken,
    clip: known?.clip?.fileId === mediaFileId ? known?.clip : undefined,
    drawnAt: mediaFileId ? undefined : known?.drawnAt,
  }
}

/** Reads a course that a client sends. Steps that are left out are removed. */
export function readCourse(body: Partial<CourseFields>, known?: CourseFields): CourseFields {
  const title = asText(body.title).trim().slice(0, 40)
  if (!title) throw badRequest('请填写课程名称')
  if (!Array.isArray(body.steps) || !body.steps.length) throw badRequest('请至少添加一个动作')
  const steps = body.steps.map((step) =>
    readStep(
      step,
      known?.steps.find(({ id }) => id === step.id),
    ),
  )
  return {
    title,
    description: textOrNull(body.description, 200),
    category: textOrNull(body.category, 20),
    restSeconds: between(body.restSeconds, 0, 300, 15),
    coverFileId: body.coverFileId ?? null,
    rewardItemId: body.rewardItemId ?? null,
    musicFileId: body.musicFileId ?? null,
    steps,
  }
}

/** The planned length of a course: the preparation, the sets, and the rests between them. */
export const plannedSecondsOf = ({ steps, restSeconds: usual }: Pick<CourseFields, 'steps' | 'restSeconds'>): number =>
  steps.reduce((sum, { type, prepSeconds, durationSeconds, reps, sets, restSeconds }) => {
    const work = type === 'reps' ? (reps ?? 1) * durationSeconds : durationSeconds
    return sum + sets * (prepSeconds + work) + (sets - 1) * (restSeconds ?? usual)
  }, 0)

const stepsInDrawing = ({ steps }: CourseFields): string[] =>
  steps.filter(({ drawnAt }) => drawnAt !== undefined).map(({ id }) => id)

const describeStep = (
  world: World,
  c: Context,
  userId: string,
  { spoken, clip: _clip, drawnAt: _drawnAt, ...step }: Step,
) => {
  const mediaUrl = courseFileUrl(world, c, userId, step.mediaFileId)
  const cover = mediaOf(world).find(userId, step.mediaFileId ?? '')?.coverId
  return {
    ...step,
    // If the file was deleted from the drive, the step has none any more.
    ...(!mediaUrl && { mediaFileId: null, mediaType: null }),
    mediaUrl,
    mediaThumbnailUrl: courseFileUrl(world, c, userId, cover),
    voiceUrl: courseFileUrl(world, c, userId, spoken?.fileId),
  }
}

export function describeCourse(world: World, c: Context, course: Course) {
  const { userId, clientId: _clientId, ...fields } = course
  const reward = rewardItemsOf(world).find(userId, course.rewardItemId ?? '')
  const music = mediaOf(world).find(userId, course.musicFileId ?? '')
  const musicUrl = courseFileUrl(world, c, userId, course.musicFileId)
  const share = sharesOf(world)
    .all(userId)
    .find(({ planId }) => planId === course.id)
  const inDrawing = stepsInDrawing(course)
  return {
    ...fields,
    coverUrl: courseFileUrl(world, c, userId, course.coverFileId),
    // If the user has deleted the reward, the course has none any more.
    rewardItemId: reward?.id ?? null,
    rewardItem: reward ? { icon: reward.icon, title: reward.title } : null,
    music: musicUrl && { id: music!.id, url: musicUrl, filename: music!.filename, duration: music!.duration ?? 0 },
    plannedSeconds: plannedSecondsOf(course),
    steps: course.steps.map((step) => describeStep(world, c, userId, step)),
    stepCount: course.steps.length,
    sessionCount: sessionsOf(world)
      .all(userId)
      .filter(({ planId }) => planId === course.id).length,
    mediaJobStatus: inDrawing.length ? 'running' : 'done',
    illustrationPendingStepIds: inDrawing,
    shareEnabled: !!share,
    shareToken: share?.token ?? null,
    importCount: share?.importCount ?? 0,
  }
}

type WithFiles = Pick<CourseFields, 'coverFileId' | 'steps'>

const filesOf = ({ coverFileId, steps }: WithFiles) => [
  coverFileId,
  ...steps.flatMap(({ mediaFileId, spoken }) => [mediaFileId, spoken?.fileId]),
]

/** Deletes the pictures, clips and announcements that the course no longer uses. Files in the user's drive stay. */
export function deleteUnusedFiles(world: World, userId: string, before: WithFiles, now?: WithFiles): void {
  const kept = new Set(now && filesOf(now))
  for (const id of filesOf(before)) if (!kept.has(id)) removeCourseFile(world, userId, id)
}

/** A course in the public space. It is a copy with files of its own. */
export interface ShareFields {
  planId: string
  token: string
  importCount: number
  course: Pick<CourseFields, 'title' | 'description' | 'category' | 'restSeconds' | 'coverFileId' | 'steps'>
}
export const sharesOf = (world: World) => world.records.table<ShareFields>('workoutShares')
