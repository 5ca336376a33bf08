/** Workout courses, and the user's sessions. */
import { Hono } from 'hono'
import { rewardItemsOf } from '../growth/rewards.ts'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { allMediaOf } from '../media.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
import { todosOf } from '../resources/todos.ts'
import { findNotDeleted, isNotDeleted, trashRoutes, type Trash } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { clipRoutes } from './courses/clips.ts'
import { composeCourse } from './courses/composeCourse.ts'
import {
  coursesOf,
  deleteUnusedFiles,
  describeCourse,
  plannedSecondsOf,
  readCourse,
  readStep,
  sessionsOf,
  type Course,
  type CourseFields,
  type SessionFields,
  type Step,
} from './courses/courses.ts'
import { requestPictures } from './courses/illustrate.ts'
import { speakSteps } from './courses/speakSteps.ts'

export const courseTrash = (world: World): Trash<CourseFields> => ({
  table: coursesOf(world),
  describe: ({ id, title, category, steps, createdAt, deletedAt }) => ({
    id,
    title,
    category,
    stepCount: steps.length,
    createdAt,
    deletedAt,
  }),
  destroy: (course) => {
    coursesOf(world).remove(course)
    deleteUnusedFiles(world, course.userId, course)
  },
})

export function workoutRoutes(world: World) {
  const trash = trashRoutes(courseTrash(world))
  return new Hono<SignedIn>()
    .route('/', planRoutes(world))
    .route('/', stepRoutes(world))
    .route('/', clipRoutes(world))
    .route('/', sessionRoutes(world))
    .post('/ai-plan', async (c) => {
      return c.json(composeCourse(world, c.var.userId, asText((await readBody(c)).prompt).trim()))
    })
    .route('/plans', trash)
    .route('/', trash)
}

function planRoutes(world: World) {
  const courses = coursesOf(world)
  return new Hono<SignedIn>()
    .get('/plans', (c) => {
      const living = courses.all(c.var.userId).filter(isNotDeleted).reverse()
      return c.json(living.map((course) => describeCourse(world, c, course)))
    })
    .post('/plans', async (c) => {
      const { userId } = c.var
      const body = await readBody<CourseFields>(c)
      const clientId = asText(body.clientId) || undefined
      const known = courses.all(userId).find((course) => clientId !== undefined && course.clientId === clientId)
      const fields = await complete(world, userId, body, known)
      const course = known ? courses.update(known, fields) : insertOnce(courses, userId, { ...fields, clientId }).record
      // The request was repeated, perhaps with more steps. Files that the new version doesn't use are deleted.
      if (known) deleteUnusedFiles(world, userId, known, course)
      return c.json(describeCourse(world, c, course), 201)
    })
    .get('/plans/:id', (c) =>
      c.json(describeCourse(world, c, findNotDeleted(courses, c.var.userId, c.req.param('id'), '课程'))),
    )
    .put('/plans/:id', async (c) => {
      const { userId } = c.var
      const course = findNotDeleted(courses, userId, c.req.param('id'), '课程')
      const fields = await complete(world, userId, await readBody<CourseFields>(c), course)
      const saved = courses.update(course, fields)
      deleteUnusedFiles(world, userId, course, saved)
      return c.json(describeCourse(world, c, saved))
    })
}

/**
 * A client can't see the private and deleted files of a course, so it sends the course without them. This function adds
 * their ids to the course again. Otherwise they would be missing after the user has restored the files.
 */
function withHiddenFiles(world: World, userId: string, course: CourseFields, known: Course): CourseFields {
  const isUnseen = (id: string | null) => {
    const file = allMediaOf(world).find(userId, id ?? '')
    return !!file && (!!file.privacy || !isNotDeleted(file))
  }
  const steps = course.steps.map((step) => {
    const before = known.steps.find(({ id }) => id === step.id)
    if (step.mediaFileId || !before || !isUnseen(before.mediaFileId)) return step
    const { mediaFileId, mediaType, clip } = before
    return { ...step, mediaFileId, mediaType, clip }
  })
  const music = isUnseen(known.musicFileId) ? known.musicFileId : null
  return { ...course, steps, musicFileId: course.musicFileId ?? music }
}

async function complete(world: World, userId: string, body: Partial<CourseFields>, known?: Course) {
  const sent = readCourse(body, known)
  const course = requestPictures(world, userId, known ? withHiddenFiles(world, userId, sent, known) : sent, known)
  return { ...course, steps: await speakSteps(world, userId, course.steps) }
}

/** Routes that change a single step, for clients that don't send the whole course. */
function stepRoutes(world: World) {
  const courses = coursesOf(world)
  const change = async (userId: string, id: string, next: (steps: Step[]) => Step[]) => {
    const course = findNotDeleted(courses, userId, id, '课程')
    courses.update(course, { steps: await speakSteps(world, userId, next(course.steps)) })
    return { message: 'ok' }
  }
  return new Hono<SignedIn>()
    .post('/plans/:id/steps', async (c) => {
      const step = readStep(await readBody<Step>(c))
      return c.json(await change(c.var.userId, c.req.param('id'), (steps) => [...steps, step]), 201)
    })
    .put('/plans/:id/steps/reorder', async (c) => {
      const { items = [] } = await readBody<{ items: { id: string; order: number }[] }>(c)
      const placeOf = (step: Step) => items.find(({ id }) => id === step.id)?.order ?? items.length
      return c.json(
        await change(c.var.userId, c.req.param('id'), (steps) => [...steps].sort((a, b) => placeOf(a) - placeOf(b))),
      )
    })
    .put('/plans/:id/steps/:stepId', async (c) => {
      const body = await readBody<Step>(c)
      const replace = (step: Step) => (step.id === c.req.param('stepId') ? readStep({ ...step, ...body }, step) : step)
      return c.json(await change(c.var.userId, c.req.param('id'), (steps) => steps.map(replace)))
    })
    .delete('/plans/:id/steps/:stepId', async (c) => {
      const isOther = (step: Step) => step.id !== c.req.param('stepId')
      return c.json(await change(c.var.userId, c.req.param('id'), (steps) => steps.filter(isOther)))
    })
}

/** The share of the planned time that earns the reward. */
const ENOUGH = 0.9

function sessionRoutes(world: World) {
  const sessions = sessionsOf(world)
  return new Hono<SignedIn>()
    .get('/sessions', (c) => {
      const titleOf = (id: string) => coursesOf(world).find(c.var.userId, id)?.title
      const describe = ({ planId, ...session }: SessionFields) => {
        const title = titleOf(planId)
        return { ...session, plan: title ? { title } : null }
      }
      return c.json(sessions.all(c.var.userId).reverse().slice(0, 200).map(describe))
    })
    .post('/sessions', async (c) => {
      const { userId } = c.var
      const body = await readBody<SessionFields & { stepLogs: { completedStepIndexes: number[] } }>(c)
      // Deleted courses are found too: the course may have been deleted during the workout.
      const course = findOwn(coursesOf(world), userId, asText(body.planId), '课程')
      const { actualSeconds = 0, completed = false } = body
      if (!Number.isInteger(actualSeconds) || actualSeconds < 1) throw badRequest('这次训练没有时长')
      const done = new Set((body.stepLogs?.completedStepIndexes ?? []).filter((at) => course.steps[at]))
      const { isNew } = insertOnce(sessions, userId, {
        clientId: asText(body.clientId) || undefined,
        planId: course.id,
        todoId: asText(body.todoId) || null,
        date: asText(body.date),
        plannedSeconds: plannedSecondsOf(course),
        actualSeconds,
        completedSteps: done.size,
        totalSteps: course.steps.length,
        completed,
      })
      const todo = completed ? todosOf(world).find(userId, asText(body.todoId)) : undefined
      if (todo && !todo.completed)
        todosOf(world).update(todo, { completed: true, completedAt: new Date().toISOString() })
      const isEarned = isNew && done.size === course.steps.length && actualSeconds >= plannedSecondsOf(course) * ENOUGH
      return c.json({ reward: isEarned ? unlockReward(world, course) : undefined }, 201)
    })
}

/**
 * Gives the user the course's reward without taking coins. A reward that can only be redeemed once isn't given twice.
 */
function unlockReward(world: World, { userId, rewardItemId }: Course) {
  const item = rewardItemsOf(world).find(userId, rewardItemId ?? '')
  if (!item || item.status === 'redeemed') return undefined
  rewardItemsOf(world).update(item, {
    redeemedCount: item.redeemedCount + 1,
    lastRedeemedAt: new Date().toISOString(),
    status: item.repeatable ? item.status : 'redeemed',
  })
  return { icon: item.icon, title: item.title }
}
