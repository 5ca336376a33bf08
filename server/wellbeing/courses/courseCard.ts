import type { MiddlewareHandler } from 'hono'
import { changeKeptCards } from '../../assistant/keptCards.ts'
import type { Card } from '../../assistant/newRecords.ts'
import { isLiving } from '../../resources/trash.ts'
import type { SignedIn } from '../../session.ts'
import type { World } from '../../World.ts'
import { coursesOf, plannedSecondsOf, readCourse, type Course, type Step } from './courses.ts'
import { speakSteps } from './speakSteps.ts'

const TITLE = '五分钟肩颈放松'
const MOVES: Partial<Step>[] = [
  { title: '肩膀绕环', durationSeconds: 40, instruction: '慢慢画圆，往后多一圈。' },
  { title: '颈侧拉伸', durationSeconds: 30, sets: 2, instruction: '头往一边倒，另一侧肩膀往下沉。' },
  { title: '扩胸', type: 'reps', reps: 12, durationSeconds: 3, instruction: '手肘往后，胸口打开。' },
  { title: '猫牛式', type: 'reps', reps: 10, durationSeconds: 4, instruction: '吸气抬头，呼气拱背。' },
  { title: '婴儿式', durationSeconds: 60, instruction: '额头点地，后背随着呼吸起伏。' },
]

/** A course that the assistant puts together, ready to be followed. */
export function createCourse(world: World, userId: string): Card {
  const steps = MOVES.map((move) => ({ prepSeconds: 3, ...move })) as Step[]
  const fields = readCourse({ title: TITLE, category: '拉伸', restSeconds: 10, steps })
  const course = coursesOf(world).insert(userId, fields)
  void speakSteps(world, userId, course.steps).then((spoken) => {
    const now = coursesOf(world).find(userId, course.id)
    // Unless the course was changed meanwhile: then its steps were spoken with the change.
    if (now?.updatedAt === course.updatedAt) coursesOf(world).update(now, { steps: spoken })
  })
  return cardOf(course)
}

/** The one that stands already, unless the user has thrown it away. */
export function offerCourse(world: World, userId: string): Card {
  const known = coursesOf(world)
    .all(userId)
    .find((course) => course.title === TITLE && isLiving(course))
  return known ? cardOf(known) : createCourse(world, userId)
}

const cardOf = (course: Course): Card => ({
  event: 'workout_created',
  card: { type: 'workout', id: course.id, ...factsOf(course), coverUrl: null, mediaJobPending: false },
})

const factsOf = (course: Course) => ({
  title: course.title,
  category: course.category,
  stepCount: course.steps.length,
  plannedSeconds: plannedSecondsOf(course),
})

/** Stands around whatever changes a course: its cards in the chat change with it. */
export const followCourse =
  (world: World): MiddlewareHandler<SignedIn> =>
  async (c, next) => {
    await next()
    const id = c.req.param('id')
    if (!id || c.req.method === 'GET' || !c.res.ok) return
    const course = coursesOf(world).find(c.var.userId, id)
    const isGone = !course || !isLiving(course)
    changeKeptCards(world, c.var.userId, id, { ...(course && factsOf(course)), deleted: isGone })
  }
