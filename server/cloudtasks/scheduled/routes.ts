import { Hono } from 'hono'
import { readBody } from '../../answers.ts'
import { findOwn } from '../../resources/collection.ts'
import type { SignedIn } from '../../session.ts'
import type { World } from '../../World.ts'
import {
  addScheduledTask,
  changeScheduledTask,
  describeTask,
  removeScheduledTask,
  scheduledRunsOf,
  scheduledTasksOf,
  slotsLeft,
} from './tasks.ts'

const MOST_RUNS = 100

/** What 小汐 does by the clock, or when something happens. */
export function scheduleTaskRoutes(world: World) {
  const find = (userId: string, id: string) => findOwn(scheduledTasksOf(world), userId, id, '定时任务')
  return new Hono<SignedIn>()
    .get('/', (c) => {
      const { userId } = c.var
      const tasks = scheduledTasksOf(world).all(userId).reverse().map(describeTask)
      return c.json({ tasks, remainingSlots: slotsLeft(world, userId) })
    })
    .post('/', async (c) => c.json(describeTask(addScheduledTask(world, c.var.userId, await readBody(c))), 201))
    .get('/:id', (c) => c.json(describeTask(find(c.var.userId, c.req.param('id')))))
    .patch('/:id', async (c) => {
      const task = find(c.var.userId, c.req.param('id'))
      return c.json(describeTask(changeScheduledTask(world, task, await readBody(c))))
    })
    .delete('/:id', (c) => {
      removeScheduledTask(world, find(c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
    .get('/:id/runs', (c) => {
      const { id, userId } = find(c.var.userId, c.req.param('id'))
      const runs = scheduledRunsOf(world)
        .all(userId)
        .filter(({ taskId }) => taskId === id)
      return c.json(runs.reverse().slice(0, MOST_RUNS))
    })
}
