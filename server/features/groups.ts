import { Hono } from 'hono'
import { groupRoutes } from '../groups/groupRoutes.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const groups: ServerFeature = { routes: (world) => new Hono<SignedIn>().route('/groups', groupRoutes(world)) }
