import type { WorkoutPlan } from '@/services/WorkoutApi'
import { draftOf, takeSaved, type CourseDraft, type EditorStep } from './courseDraft'

/** What an editor knows of the course at the server. */
export interface KnownCourse {
  course: CourseDraft
  /** Sent without an answer: the server may have it all the same. */
  unanswered?: CourseDraft
}

/**
 * A save sends the whole course, and would undo what another window or device has saved since this one last heard of
 * it. What was changed here goes over what was changed there; the rest is as it is there.
 */
export function goOver(now: WorkoutPlan, mine: CourseDraft, { course, unanswered }: KnownCourse): CourseDraft {
  // Else its new steps would pass for another device's, and stand there twice.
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
  const keys = wasSorted ? weave(mine, theirs) : weave(theirs, mine)
  return keys.flatMap((key) => {
    const [here, known, there] = [find(mine, key), find(before, key), find(theirs, key)]
    if (here && known && there) return mergeStep(here, known, there)
    if (!known) return (here ?? there)!
    // Taken out on one side, it stays out. One that was changed here comes back, as a new one.
    return here && !isSame(here, known) ? { ...here, id: undefined } : []
  })
}

function mergeStep(here: EditorStep, known: EditorStep, there: EditorStep): EditorStep {
  // A demonstration is one thing: its file, what kind that is, where it lies.
  const { mediaFileId, mediaType, mediaUrl, mediaThumbnailUrl } = here.mediaFileId === known.mediaFileId ? there : here
  const merged = mergeFields(here, known, there)
  return { ...merged, id: there.id, mediaFileId, mediaType, mediaUrl, mediaThumbnailUrl }
}

/** In the first order. What only the second has comes after the step that it follows there. */
function weave(first: Steps, second: Steps): string[] {
  const keys = keysOf(first)
  keysOf(second).forEach((key, at, others) => {
    if (!keys.includes(key)) keys.splice(at ? keys.indexOf(others[at - 1]!) + 1 : 0, 0, key)
  })
  return keys
}
