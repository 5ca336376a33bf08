/**
 * The pick of the day (每日精选). After the user has requested it with a button, its status is "generating" for a few
 * seconds, which the lists show.
 */
import { Hono } from 'hono'
import { pickOf, type DailyPick } from '../home/dailyPicks.ts'
import { readBody, readNumber } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

interface Kept {
  date: string
  status: 'generating' | 'ready'
  feedback?: unknown
}
/** `pushContent` is the text that lists show. */
export type ReadyDigest = Kept & Stored & DailyPick & { pushContent: string; articles: [] }
type Digest = (Kept & Stored & { pushContent: '' }) | ReadyDigest

const MAKING_MS = 6000

const table = (world: World): RecordTable<Kept> => world.records.table<Kept>('dailyDigests')

/** The content is computed from the date, so that all lists, pages and cards show the same. */
function ready(kept: Kept & Stored): ReadyDigest {
  const { intro, book } = pickOf(kept.date)
  const name = book.kind === 'app' ? `「${book.bookTitle}」` : `《${book.bookTitle}》`
  return { ...kept, intro, book, pushContent: `${name}：${intro}`, articles: [] }
}

const whole = (kept: Kept & Stored): Digest => (kept.status === 'ready' ? ready(kept) : { ...kept, pushContent: '' })

/** All picks of the user, newest first. A pick becomes ready a few seconds after the user has requested it. */
export const digestsOf = (world: World, userId: string): Digest[] =>
  table(world)
    .all(userId)
    .map((kept) =>
      kept.status === 'generating' && Date.parse(kept.createdAt) + MAKING_MS * world.pace < Date.now()
        ? table(world).update(kept, { status: 'ready' })
        : kept,
    )
    .map(whole)
    .sort((a, b) => b.date.localeCompare(a.date))

/** Returns the pick of a day at once, even if its status is still "generating". */
export function readyDigest(world: World, userId: string, day = userClock(world, userId).day()): ReadyDigest {
  const known = table(world)
    .all(userId)
    .find(({ date }) => date === day)
  if (!known) return ready(table(world).insert(userId, { date: day, status: 'ready' }))
  return ready(known.status === 'ready' ? known : table(world).update(known, { status: 'ready' }))
}

export function textOfDigest({ date }: Kept): string {
  const { intro, book } = pickOf(date)
  return [intro, book.bookTitle, book.author, book.reason].join(' ')
}

export function dailyDigestRoutes(world: World) {
  const all = (userId: string) => digestsOf(world, userId)

  return new Hono<SignedIn>()
    .get('/', (c) => c.json(all(c.var.userId).slice(0, readNumber(c, 'limit', 30))))
    .get('/latest', (c) => c.json(all(c.var.userId)[0] ?? null))
    .get('/item', (c) => c.json(all(c.var.userId).find(({ date }) => date === c.req.query('date')) ?? null))
    .get('/likes', (c) => c.json(all(c.var.userId).filter(({ feedback }) => feedback)))
    .post('/generate', (c) => {
      const today = userClock(world, c.var.userId).day()
      const known = all(c.var.userId)
      // For testing, the first pick comes with one for the day before, so that there is an older one to open.
      if (!known.length && world.testSwitch)
        table(world).insert(c.var.userId, { date: dayAfter(today, -1), status: 'ready' })
      const pick = known.find(({ date }) => date === today)
      return c.json(pick ?? whole(table(world).insert(c.var.userId, { date: today, status: 'generating' })))
    })
    .post('/:id/feedback', async (c) => {
      const digest = findOwn(table(world), c.var.userId, c.req.param('id'), '每日精选')
      return c.json(whole(table(world).update(digest, { feedback: await readBody(c) })))
    })
}
