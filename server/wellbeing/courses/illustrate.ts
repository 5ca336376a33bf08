import type { World } from '../../World.ts'
import { isProposed } from './composeCourse.ts'
import { saveCourseFile } from './courseFiles.ts'
import { coursesOf, type Course, type CourseFields } from './courses.ts'
import { drawMove } from './drawMove.ts'

const AFTER_MS = 4000

/** New steps that the assistant has proposed get a picture a few seconds after they were saved. */
export function requestPictures(
  world: World,
  userId: string,
  course: CourseFields,
  known?: CourseFields,
): CourseFields {
  const wasKnown = (id: string) => known?.steps.some((step) => step.id === id)
  const steps = course.steps.map((step) =>
    step.mediaFileId || wasKnown(step.id) || !isProposed(world, userId, step)
      ? step
      : { ...step, drawnAt: Date.now() + AFTER_MS },
  )
  return { ...course, steps }
}

const drawing = new WeakSet<World>()

export function drawDuePictures(world: World, now: number): void {
  const course = coursesOf(world)
    .ofAllUsers()
    .find(({ steps }) => steps.some(({ drawnAt }) => drawnAt !== undefined && drawnAt <= now))
  if (!course || drawing.has(world)) return
  drawing.add(world)
  draw(world, course, now)
    .catch((error: unknown) => console.error('pictures of a course', error))
    .finally(() => drawing.delete(world))
}

async function draw(world: World, { userId, id, steps }: Course, now: number): Promise<void> {
  const pictures = new Map<string, string>()
  for (const step of steps)
    if (step.drawnAt !== undefined && step.drawnAt <= now) {
      const file = { filename: `${step.title}.svg`, mimeType: 'image/svg+xml' }
      pictures.set(step.id, await saveCourseFile(world, userId, drawMove(step.title), file))
    }
  // Loaded again, because the course may have been changed or deleted meanwhile.
  const course = coursesOf(world).find(userId, id)
  if (!course) return
  const drawn = course.steps.map((step) => {
    const picture = pictures.get(step.id)
    if (!picture || step.drawnAt === undefined) return step
    return { ...step, drawnAt: undefined, mediaFileId: picture, mediaType: 'image' as const }
  })
  coursesOf(world).update(course, { steps: drawn })
}
