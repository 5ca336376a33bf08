import { Hono } from 'hono'
import { eraseClosedAccounts } from '../accounts/deleteAccount.ts'
import { exportFileRoutes, exportRoutes } from '../exporting/exports.ts'
import type { SignedIn } from '../session.ts'
import { feedbackRoutes } from '../settings/feedback.ts'
import { personaPreviewRoutes } from '../settings/personaPreview.ts'
import { soulRoutes } from '../settings/soul.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const settings: ServerFeature = {
  tick: eraseClosedAccounts,
  openRoutes: exportFileRoutes,
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/export', exportRoutes(world))
      .route('/feedback', feedbackRoutes(world))
      .route('/soul', soulRoutes(world))
      .route('/', personaPreviewRoutes(world)),
}
