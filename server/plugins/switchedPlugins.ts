/** Which plugins a user has switched on or off. */
import { Hono } from 'hono'
import { readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { connectionsOf } from './connectors.ts'

const switchesOf = (world: World) => world.records.table<{ plugin: string; userEnabled: boolean }>('plugins')

export const isPluginOn = (world: World, userId: string, id: string): boolean =>
  switchesOf(world)
    .all(userId)
    .find(({ plugin }) => plugin === id)?.userEnabled !== false

export function pluginRoutes(world: World) {
  const table = switchesOf(world)
  // Only the plugins that the user has switched. The app knows the others, and treats them as on.
  const list = (userId: string) => {
    const switched = table.all(userId).map(({ plugin, userEnabled }) => ({ id: plugin, enabled: true, userEnabled }))
    // This server can't connect with other platforms, so the app hides the connectors. Users who have stored
    // credentials still see the connectors, so that they can delete these credentials.
    const hasConnectors = world.testSwitch || connectionsOf(world).all(userId).length > 0
    return hasConnectors ? switched : [...switched, { id: 'connectors', enabled: false }]
  }
  return new Hono<SignedIn>()
    .get('/', (c) => c.json(list(c.var.userId)))
    .patch('/:id', async (c) => {
      const plugin = c.req.param('id')
      const userEnabled = (await readBody(c)).enabled !== false
      const known = table.all(c.var.userId).find((each) => each.plugin === plugin)
      if (known) table.update(known, { userEnabled })
      else table.insert(c.var.userId, { plugin, userEnabled })
      return c.json(list(c.var.userId))
    })
}
