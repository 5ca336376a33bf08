/** How much storage space and credits an account has, and how much it has used. */
import { Hono } from 'hono'
import { creditsOf } from '../credits.ts'
import { readNumber } from '../http/readRequest.ts'
import { allMediaOf } from '../media.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { grantedStorage, MB } from './storageGrants.ts'

const OWN_ROOM = 500 * MB

export const subscriptionRoutes = (world: World) =>
  new Hono<SignedIn>()
    .get('/usage', (c) => {
      const used = allMediaOf(world)
        .all(c.var.userId)
        .reduce((sum, { size }) => sum + size, 0)
      const bonus = grantedStorage(world, c.var.userId)
      const total = OWN_ROOM + bonus
      const credits = creditsOf(world, c.var.userId)
      const monthly = credits.batches().find(({ kind }) => kind === 'monthly')
      const spent = credits.entries().filter(({ type }) => type === 'consume')
      return c.json({
        storage: { used, total, bonus, percentage: Math.round((used / total) * 1000) / 10 },
        credits: {
          remaining: credits.balance(),
          totalConsumed: spent.reduce((sum, { amount }) => sum - amount, 0),
          monthlyGrant: monthly?.amount ?? 0,
          grantedRemaining: monthly?.remaining ?? 0,
          bonusBalance: credits.balance() - (monthly?.remaining ?? 0),
          monthResetDate: monthly?.expiresAt ?? '',
        },
      })
    })
    .get('/credits/batches', (c) => c.json({ items: creditsOf(world, c.var.userId).batches() }))
    .get('/credits/transactions', (c) => {
      const page = Math.max(1, readNumber(c, 'page', 1, 1_000_000))
      const size = Math.max(1, readNumber(c, 'pageSize', 20, 100))
      const entries = creditsOf(world, c.var.userId).entries()
      return c.json({ items: entries.slice((page - 1) * size, page * size), total: entries.length, page })
    })
