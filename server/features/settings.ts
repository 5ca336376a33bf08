import { Hono } from 'hono'
import { exportFileRoutes, exportRoutes } from '../exporting/exports.ts'
import { customWorkspaceRoutes } from '../resources/customWorkspace.ts'
import { feedbackRoutes } from '../resources/feedback.ts'
import { soulRoutes } from '../resources/soul.ts'
import { voiceSampleFileRoutes, voiceSampleRoutes } from '../resources/voiceSamples.ts'
import { workoutRoutes } from '../resources/workouts.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const settings: ServerFeature = {
  openRoutes: (world) => new Hono().route('/', exportFileRoutes(world)).route('/', voiceSampleFileRoutes()),
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/workout', workoutRoutes(world))
      .route('/export', exportRoutes(world))
      .route('/feedback', feedbackRoutes(world))
      .route('/custom-workspace', customWorkspaceRoutes(world))
      .route('/soul', soulRoutes(world))
      .route('/', voiceSampleRoutes()),
}
