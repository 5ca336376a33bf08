/** Cloud tasks: what the agent works on, and when the user last looked at each. */
import { Hono } from 'hono'
import { readNumber } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

interface RemoteJob {
  title: string
  status: string
  error?: string | null
  currentStep?: string | null
  /** A percentage. */
  progress?: number
  completedAt?: string | null
  lastSeenAt?: string | null
  archivedAt?: string | null
}

export const jobsOf = (world: World) => world.records.table<RemoteJob>('remoteJobs')

/** Those that ended since the user last opened them. */
export const countUnviewedJobs = (world: World, userId: string): number =>
  jobsOf(world)
    .all(userId)
    .filter(
      ({ status, completedAt, lastSeenAt }) =>
        /^(done|failed)$/.test(status) && (completedAt ?? '') > (lastSeenAt ?? ''),
    ).length

export function remoteJobRoutes(world: World) {
  const jobs = jobsOf(world)
  const routes = new Hono<SignedIn>()
  routes.get('/:id/thread', (c) => {
    const job = findOwn(jobs, c.var.userId, c.req.param('id'), '任务')
    return c.json({ root: job, latest: job, jobs: [job], steerings: [] })
  })
  return routes.get('/', (c) => {
    const { status, archived, q = '', sort } = c.req.query()
    const all = jobs.all(c.var.userId)
    const order = sort === 'updated' ? 'updatedAt' : 'createdAt'
    const asked = all
      .filter((job) => !!job.archivedAt === (archived === '1') && job.title.includes(q))
      .filter((job) => !status || status.split(',').includes(job.status))
      .sort((a, b) => b[order].localeCompare(a[order]))
    const count = (wanted: string) => all.filter((job) => job.status === wanted).length
    return c.json({
      jobs: asked.slice(0, readNumber(c, 'limit', 50)),
      nextCursor: null,
      concurrency: { running: count('running'), queued: count('queued') },
      archivedCount: all.filter(({ archivedAt }) => archivedAt).length,
    })
  })
}
