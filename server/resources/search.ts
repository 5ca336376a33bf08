/** The search over the user's records, its history, and the number of records on each day. */
import { Hono, type Context } from 'hono'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findRecords, KINDS } from './findRecords.ts'
import { countByDay, writtenDays } from './notes.ts'

const HITS_OF_A_KIND = 10
const KEPT_SEARCHES = 20

export function searchRoutes(world: World) {
  const history = world.records.table<{ keyword: string }>('searchHistory')
  const routes = new Hono<SignedIn>()

  // Phone keyboards add a space after a suggested word, so the text is trimmed.
  const find = (c: Context<SignedIn>, kind: (typeof KINDS)[number], typed: string, date?: string) =>
    findRecords(world, kind, {
      userId: c.var.userId,
      origin: new URL(c.req.url).origin,
      words: [typed.trim()],
      ...(date && { from: date, to: date }),
    })

  routes.get('/', (c) => {
    const { q = '', date } = c.req.query()
    return c.json(KINDS.flatMap((kind) => find(c, kind, q, date).slice(0, HITS_OF_A_KIND)))
  })
  routes.get('/by-type', (c) => {
    const { type = '', q = '', date } = c.req.query()
    const pageSize = readNumber(c, 'pageSize', HITS_OF_A_KIND, 100) || HITS_OF_A_KIND
    const end = (readNumber(c, 'page', 1, Infinity) || 1) * pageSize
    const kind = KINDS.find((each) => each === type)
    const hits = kind ? find(c, kind, q, date) : []
    return c.json({ results: hits.slice(end - pageSize, end), hasMore: end < hits.length })
  })
  routes.get('/heatmap', (c) => {
    const { startDate, endDate } = c.req.query()
    return c.json({ heatmap: countByDay(writtenDays(world, c.var.userId), startDate, endDate) })
  })

  routes.get('/history', (c) => c.json(history.all(c.var.userId).reverse()))
  routes.post('/history', async (c) => {
    const keyword = asText((await readBody(c)).keyword).trim()
    const known = history.all(c.var.userId)
    known.filter((each) => each.keyword === keyword).forEach((each) => history.remove(each))
    known.slice(0, -KEPT_SEARCHES).forEach((each) => history.remove(each))
    return c.json(history.insert(c.var.userId, { keyword }), 201)
  })
  routes.delete('/history', (c) => {
    history.all(c.var.userId).forEach((each) => history.remove(each))
    return c.json({ message: 'ok' })
  })
  return routes
}
