import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import { dayPlanRoutes } from './home/dayPlan.ts'
import { dayScene } from './home/dayScene.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const home: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/ai', dayPlanRoutes(world)),
  scenes: { '#day': dayScene },
}
