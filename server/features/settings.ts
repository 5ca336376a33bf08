import { Hono } from 'hono'
import { eraseClosedAccounts } from '../endOfAccount.ts'
import { exportFileRoutes, exportRoutes } from '../exporting/exports.ts'
import { personaPreviewRoutes } from '../resources/assistantSettings.ts'
import { feedbackRoutes } from '../resources/feedback.ts'
import { soulRoutes } from '../resources/soul.ts'
import { voiceSampleFileRoutes, voiceSampleRoutes } from '../resources/voiceSamples.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const settings: ServerFeature = {
  tick: eraseClosedAccounts,
  openRoutes: (world) => new Hono().route('/', exportFileRoutes(world)).route('/', voiceSampleFileRoutes()),
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/export', exportRoutes(world))
      .route('/feedback', feedbackRoutes(world))
      .route('/soul', soulRoutes(world))
      .route('/', voiceSampleRoutes())
      .route('/', personaPreviewRoutes(world)),
}
