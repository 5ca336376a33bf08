/** How much somebody has jotted down, and on which days. */
import { Hono } from 'hono'
import { dayKey } from '../dayKey.ts'
import { messagesOf } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

export function noteRoutes(world: World) {
  const routes = new Hono<SignedIn>()
  routes.get('/stats/heatmap', (c) => {
    const { startDate = '', endDate = '9999' } = c.req.query()
    const notes = messagesOf(world)
      .all(c.var.userId)
      .filter(({ source }) => source === 'daily_note')
    const heatmap: Record<string, number> = {}
    for (const { timestamp } of notes) {
      const day = dayKey(timestamp)
      if (day >= startDate && day <= endDate) heatmap[day] = (heatmap[day] ?? 0) + 1
    }
    const chars = notes.reduce((sum, { content }) => sum + content.length, 0)
    return c.json({ heatmap, stats: { days: Object.keys(heatmap).length, count: notes.length, chars } })
  })
  return routes
}
