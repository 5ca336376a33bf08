/** Routes that the app calls at the start and in the background, whichever page is open. */
import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { pageVisitRoutes } from './pageVisits.ts'
import { pushDeviceRoutes } from './pushDevices.ts'
import { userInfoRoutes } from './userInfo.ts'

export const shellRoutes = (world: World) =>
  new Hono<SignedIn>()
    .route('/page-visits', pageVisitRoutes(world))
    .route('/push/devices', pushDeviceRoutes(world))
    .route('/graph/user-info', userInfoRoutes(world))
