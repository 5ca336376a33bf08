/** Changes the steps of a cloud task's running round, so that the app shows what is being done at the moment. */
import type { World } from '../World.ts'
import { updateChatCard } from './chatCard.ts'
import { jobsOf, type Job } from './jobs.ts'
import type { Step } from './roundPlan.ts'

export function changeSteps(world: World, { userId, id }: Job, change: (steps: Step[]) => Step[]): void {
  const job = jobsOf(world).find(userId, id)
  if (!job?.course) return
  const course = { ...job.course, steps: change(job.course.steps) }
  updateChatCard(world, jobsOf(world).update(job, { course }), Date.now())
}

export const addStep = (world: World, job: Job, step: Step): void =>
  changeSteps(world, job, (steps) => [...steps, step])

const EVERY_MS = 3000

/** Shows at the last step how many characters the model has written so far, because writing can take minutes. */
export function showWrittenCharacters(world: World, job: Job) {
  let letters = 0
  let shownAt = Date.now()
  const show = (thought?: string) =>
    changeSteps(world, job, (steps) => [...steps.slice(0, -1), { ...steps.at(-1)!, thought }])
  return {
    add: (piece: string): void => {
      letters += piece.length
      if (Date.now() - shownAt < EVERY_MS) return
      shownAt = Date.now()
      show(`已经写了 ${letters} 字`)
    },
    end: () => show(),
  }
}
