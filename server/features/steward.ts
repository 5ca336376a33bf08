import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import { reminderRoutes } from '../steward/reminderRoutes.ts'
import { runDailyRoutines } from '../steward/runDailyRoutines.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const steward: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/notifications', reminderRoutes(world)),
  tick: runDailyRoutines,
}
