/** How often a user opens each page. */
import { Hono } from 'hono'
import { readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { World } from '../World.ts'

export function pageVisitRoutes(world: World) {
  const visits = oneRecordPerUser<{ counts: Record<string, number> }>(world, 'pageVisits', { counts: {} })
  return new Hono<SignedIn>().post('/', async (c) => {
    const { visits: sent } = await readBody<{ visits: ({ pageKey?: string } | null)[] }>(c)
    const counts = { ...visits.read(c.var.userId).counts }
    for (const visit of Array.isArray(sent) ? sent : [])
      if (visit?.pageKey) counts[visit.pageKey] = (counts[visit.pageKey] ?? 0) + 1
    visits.change(c.var.userId, { counts })
    return c.body(null, 204)
  })
}
