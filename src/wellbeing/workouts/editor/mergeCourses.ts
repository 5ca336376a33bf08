import type { WorkoutPlan } from '@/services/WorkoutApi'
import { draftOf, takeSaved, type CourseDraft, type EditorStep } from './courseDraft'

/** The last known state of the course on the server. */
export interface KnownCourse {
  course: CourseDraft
  /** The course sent by a save that got no response. The server may have saved it. */
  unanswered?: CourseDraft
}

/**
 * A save sends the whole course, which could undo changes from other windows or devices. So the user's own changes are
 * applied to the server's current version before saving.
 */
export function mergeWithServer(now: WorkoutPlan, mine: CourseDraft, { course, unanswered }: KnownCourse): CourseDraft {
  // The server may have saved the unanswered course. Without this check, its new steps would look like steps from
  // another device, and the user's own would be added a second time.
  const hasArrived =
    unanswered?.steps.length === now.steps.length &&
    unanswered.steps.every(({ title }, at) => title === now.steps[at]!.title)
  const known = hasArrived ? takeSaved(unanswered, unanswered, now) : course
  const keys = new Map(known.steps.map(({ id, key }) => [id, key]))
  const there = draftOf(now)
  const theirs = { ...there, steps: there.steps.map((step) => ({ ...step, key: keys.get(step.id) ?? step.key })) }
  return mergeCourses(mine, hasArrived ? theirs : course, theirs)
}

export const mergeCourses = (mine: CourseDraft, before: CourseDraft, theirs: CourseDraft): CourseDraft => ({
  ...mergeFields(mine, before, theirs),
  steps: mergeSteps(mine.steps, before.steps, theirs.steps),
})

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

function mergeFields<T extends object>(mine: T, before: T, theirs: T): T {
  const merged = { ...theirs }
  for (const field of Object.keys(mine) as (keyof T)[])
    if (!isSame(mine[field], before[field])) merged[field] = mine[field]
  return merged
}

type Steps = readonly EditorStep[]
const keysOf = (steps: Steps) => steps.map(({ key }) => key)

function mergeSteps(mine: Steps, before: Steps, theirs: Steps): EditorStep[] {
  const find = (steps: Steps, wanted: string) => steps.find(({ key }) => key === wanted)
  const orderOf = (steps: Steps, others: Steps) => keysOf(steps).filter((key) => find(others, key))
  const wasSorted = !isSame(orderOf(mine, before), orderOf(before, mine))
  const keys = wasSorted ? mergeStepOrder(mine, theirs) : mergeStepOrder(theirs, mine)
  return keys.flatMap((key) => {
    const [here, known, there] = [find(mine, key), find(before, key), find(theirs, key)]
    if (here && known && there) return mergeStep(here, known, there)
    if (!known) return (here ?? there)!
    // A deleted step stays deleted. But if another device deleted it and it was changed here, it is added again.
    return here && !isSame(here, known) ? { ...here, id: undefined } : []
  })
}

function mergeStep(here: EditorStep, known: EditorStep, there: EditorStep): EditorStep {
  // These four fields describe one picture or video, so they must all come from the same version.
  const { mediaFileId, mediaType, mediaUrl, mediaThumbnailUrl } = here.mediaFileId === known.mediaFileId ? there : here
  const merged = mergeFields(here, known, there)
  return { ...merged, id: there.id, mediaFileId, mediaType, mediaUrl, mediaThumbnailUrl }
}

/**
 * The keys of all steps, in the order of `first`. A step that is only in `second` is inserted after the step that
 * precedes it there.
 */
function mergeStepOrder(first: Steps, second: Steps): string[] {
  const keys = keysOf(first)
  keysOf(second).forEach((key, at, others) => {
    if (!keys.includes(key)) keys.splice(at ? keys.indexOf(others[at - 1]!) + 1 : 0, 0, key)
  })
  return keys
}
