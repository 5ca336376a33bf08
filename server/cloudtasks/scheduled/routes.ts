import { Hono, type Context } from 'hono'
import { readBody } from '../../http/readRequest.ts'
import { findOwn } from '../../resources/collection.ts'
import type { SignedIn } from '../../session.ts'
import type { World } from '../../World.ts'
import {
  addScheduledTask,
  changeScheduledTask,
  describeScheduledTask,
  removeScheduledTask,
  scheduledRunsOf,
  scheduledTasksOf,
  slotsLeft,
} from './tasks.ts'

const MAX_RUNS = 100

/** The routes of timed tasks, which 小汐 carries out at a set time or after an event. */
export function scheduleTaskRoutes(world: World) {
  const find = (c: Context<SignedIn>) => findOwn(scheduledTasksOf(world), c.var.userId, c.req.param('id')!, '定时任务')
  return new Hono<SignedIn>()
    .get('/', (c) => {
      const { userId } = c.var
      const tasks = scheduledTasksOf(world).all(userId).reverse().map(describeScheduledTask)
      return c.json({ tasks, remainingSlots: slotsLeft(world, userId) })
    })
    .post('/', async (c) => {
      const task = addScheduledTask(world, c.var.userId, await readBody(c))
      return c.json(describeScheduledTask(task), 201)
    })
    .get('/:id', (c) => c.json(describeScheduledTask(find(c))))
    .patch('/:id', async (c) => {
      const body = await readBody(c)
      return c.json(describeScheduledTask(changeScheduledTask(world, find(c), body)))
    })
    .delete('/:id', (c) => {
      removeScheduledTask(world, find(c))
      return c.json({ message: 'ok' })
    })
    .get('/:id/runs', (c) => {
      const { id, userId } = find(c)
      const runs = scheduledRunsOf(world)
        .all(userId)
        .filter(({ taskId }) => taskId === id)
      return c.json(runs.reverse().slice(0, MAX_RUNS))
    })
}
