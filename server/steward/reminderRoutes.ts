/**
 * The routes for goal reminders that phones show by themselves. The reminders are computed from the goals. Only the ids
 * of reminders that a phone has shown or deleted are stored.
 */
import { Hono, type Context } from 'hono'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { remindersAhead } from './goalReminders.ts'

/**
 * How long the ids of shown and deleted reminders are kept. Phones get the reminders only a week in advance, so older
 * ids aren't needed.
 */
const KEPT_MS = 14 * 24 * 3600_000

export function reminderRoutes(world: World) {
  const over = world.records.table<{ reminderId: string }>('remindersOver')
  const end = (c: Context<SignedIn>, reminderId: string) => {
    const { userId } = c.var
    const known = over.all(userId)
    for (const old of known) if (Date.parse(old.createdAt) + KEPT_MS < Date.now()) over.remove(old)
    if (!known.some((each) => each.reminderId === reminderId)) over.insert(userId, { reminderId })
    return c.json({ message: 'ok' })
  }
  return new Hono<SignedIn>()
    .get('/pending', (c) => {
      const ended = new Set(over.all(c.var.userId).map(({ reminderId }) => reminderId))
      return c.json(remindersAhead(world, c.var.userId).filter(({ id }) => !ended.has(id)))
    })
    .post('/:id/sent', (c) => end(c, c.req.param('id')))
    .delete('/:id', (c) => end(c, c.req.param('id')))
}
