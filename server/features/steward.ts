import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import { keepDuties } from '../steward/keepDuties.ts'
import { reminderRoutes } from '../steward/reminderRoutes.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const steward: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/notifications', reminderRoutes(world)),
  tick: keepDuties,
}
