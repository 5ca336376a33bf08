/** Reminders that wait until a device has shown them. */
import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

export function reminderRoutes(world: World) {
  const table = world.records.table<{ sentAt?: string }>('reminders')
  const find = (userId: string, id: string) => findOwn(table, userId, id, '提醒')
  return new Hono<SignedIn>()
    .get('/pending', (c) => c.json(table.all(c.var.userId).filter(({ sentAt }) => !sentAt)))
    .post('/:id/sent', (c) =>
      c.json(table.update(find(c.var.userId, c.req.param('id')), { sentAt: new Date().toISOString() })),
    )
    .delete('/:id', (c) => {
      table.remove(find(c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
}
