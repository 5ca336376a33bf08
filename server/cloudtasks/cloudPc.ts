/** The machine on which the projects' folders lie. Whoever needs it starts it, which takes a moment. */
import { ownRecord } from '../storage/ownRecord.ts'
import type { World } from '../World.ts'
import { jobsOf, type Job } from './jobs.ts'

interface CloudPcFields {
  /** Null while it is off. */
  startedAt: string | null
}

const STARTING_MS = 20_000

/** As it stands at this moment: it comes up by the clock, also while the server is off. */
export function cloudPcOf(world: World, userId: string, now = Date.now()) {
  const machine = ownRecord<CloudPcFields>(world, 'cloudPcs', { startedAt: null })
  const { startedAt } = machine.read(userId)
  const readyAt = startedAt ? Date.parse(startedAt) + STARTING_MS * world.pace : Infinity
  const status = !startedAt ? 'stopped' : now < readyAt ? 'starting' : 'running'
  return {
    status,
    isOn: status === 'running',
    /** Asked twice, it goes on starting. */
    start: () => {
      if (!startedAt) machine.change(userId, { startedAt: new Date(now).toISOString() })
    },
    stop: () => {
      machine.change(userId, { startedAt: null })
    },
    /** What is at work on it, and would be lost. */
    work: (): Job[] =>
      jobsOf(world)
        .all(userId)
        .filter((job) => job.status === 'running'),
  } as const
}
