import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const files: ServerFeature = {
  routes: () =>
    new Hono<SignedIn>()
      // Forwarded conversations are not imported yet, and no cloud task makes pictures beside its texts.
      .get('/wechat-records/summaries', (c) => c.json({ items: [] }))
      .get('/remote-jobs/artifact-assets', (c) => c.json({ assets: [] })),
}
