import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import { vaultRoutes } from '../vault/vaultRoutes.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const vault: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/privacy/vault', vaultRoutes(world)),
}
