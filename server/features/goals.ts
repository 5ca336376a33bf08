import { Hono } from 'hono'
import { goalDiscoveryRoutes } from '../resources/goalDiscovery.ts'
import { goalTeamRoutes } from '../resources/goalTeams.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const goals: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/', goalTeamRoutes(world)).route('/', goalDiscoveryRoutes(world)),
}
