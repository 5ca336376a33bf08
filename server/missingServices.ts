/**
 * Refuses requests for which this server lacks a service: connectors to other platforms and, without a model, experts
 * for goals. With the test switch these routes are off, and fakes answer instead, so that every screen can be tried.
 */
import { Hono } from 'hono'
import { badRequest } from './http/errors.ts'
import { readBody } from './http/readRequest.ts'
import { connectionsOf, describeConnection } from './plugins/connectors.ts'
import { CONNECTOR_VENDORS } from './plugins/connectorVendors.ts'
import type { SignedIn } from './session.ts'
import { assistantSettingsOf, type AssistantSettings } from './settings/assistantSettings.ts'
import type { World } from './World.ts'

const NO_PLATFORMS = '这台服务器还连不上别的平台'

const refuse = (reason: string) => () => {
  throw badRequest(reason)
}

export function missingServiceRoutes(world: World) {
  const connections = connectionsOf(world)
  const isOff = { enabled: false, lastProbeOk: false, lastProbeError: NO_PLATFORMS }
  const routes = new Hono<SignedIn>()
    // A user who has stored credentials in an earlier release must still find the connection, to delete it.
    .get('/connectors/vendors', (c) => {
      const known = connections.all(c.var.userId).map(({ vendor }) => vendor)
      return c.json(CONNECTOR_VENDORS.filter(({ vendor }) => known.includes(vendor)))
    })
    .get('/connectors', (c) =>
      c.json(connections.all(c.var.userId).map((each) => ({ ...describeConnection(each), ...isOff }))),
    )
    .on(['POST', 'PATCH'], ['/connectors', '/connectors/*'], refuse(NO_PLATFORMS))
    .patch('/users/me/assistant-settings', async (c, next) => {
      const { remoteJobPermissions, ...others } = await readBody<AssistantSettings>(c)
      const known = assistantSettingsOf(world).read(c.var.userId).remoteJobPermissions
      const isSwitchedOn = remoteJobPermissions?.proactiveResearch && !known?.proactiveResearch
      // A request that also contains other settings is not refused. Otherwise, settings that the user has changed
      // offline would be lost.
      if (isSwitchedOn && !world.web && !Object.keys(others).length) throw badRequest('这台服务器还不能上网查资料')
      await next()
    })
  if (world.model) return routes
  return routes.get('/goals/:id/team', (c) => c.json(null)).post('/goals/:id/team/*', refuse('这台服务器还请不来专家'))
}
