import { Hono } from 'hono'
import { checkinRoutes } from '../resources/checkin.ts'
import { rewardItemRoutes } from '../resources/rewardItems.ts'
import { inviteRoutes } from '../resources/shares.ts'
import { subscriptionRoutes } from '../resources/subscriptions.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const growth: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/checkin', checkinRoutes(world))
      .route('/share', inviteRoutes(world))
      .route('/subscriptions', subscriptionRoutes(world))
      .route('/system/rewards', rewardItemRoutes(world))
      .get('/system/skills', (c) => c.json({ currentGrowth: 0, starCoins: 0, skills: [] })),
}
