import { Hono } from 'hono'
import { workoutRoutes } from '../resources/workouts.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const settings: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/workout', workoutRoutes(world)),
}
