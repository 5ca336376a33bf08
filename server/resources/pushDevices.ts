/** The phones that could receive notifications. The server only stores them, and sends no notifications to them. */
import { Hono } from 'hono'
import { asText, readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { withoutServerFields } from './collection.ts'

export function pushDeviceRoutes(world: World) {
  const table = world.records.table<{ token?: string }>('pushDevices')
  const forget = (userId: string, token: string) =>
    table
      .all(userId)
      .filter((device) => device.token === token)
      .forEach((device) => table.remove(device))
  return new Hono<SignedIn>()
    .post('/', async (c) => {
      const body = withoutServerFields(await readBody<{ token: string }>(c))
      forget(c.var.userId, asText(body.token))
      return c.json(table.insert(c.var.userId, body), 201)
    })
    .delete('/', (c) => {
      forget(c.var.userId, c.req.query('token') ?? '')
      return c.json({ message: 'ok' })
    })
}
