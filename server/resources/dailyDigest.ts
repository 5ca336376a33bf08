/** The pick of the day. It takes a few seconds to make, and the list shows it being made. */
import { Hono } from 'hono'
import { readBody, readNumber } from '../answers.ts'
import { dayKey } from '../dayKey.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

interface Digest {
  date: string
  status: 'generating' | 'ready'
  pushContent: string
  feedback?: unknown
}
const MAKING_MS = 6000

const PICK = {
  intro: '今天适合读一点慢的东西。',
  readMinutes: 4,
  book: {
    bookTitle: '瓦尔登湖',
    author: '梭罗',
    reason: '你最近常写到散步和安静，这本书会陪你**把脚步再放慢一点**。',
    excerpt: '我到林中去，因为我希望谨慎地生活。',
    source: '《瓦尔登湖》',
    sourceUrl: '',
  },
  articles: [],
  themes: [{ keyword: '散步' }],
}

export function dailyDigestRoutes(world: World) {
  const table = world.records.table<Digest>('dailyDigests')
  const all = (userId: string) =>
    table
      .all(userId)
      .map((digest) =>
        digest.status === 'generating' && Date.parse(digest.createdAt) + MAKING_MS < Date.now()
          ? table.update(digest, { status: 'ready', pushContent: PICK.intro })
          : digest,
      )
      .sort((a, b) => b.date.localeCompare(a.date))
  const whole = (digest?: Digest) => (digest?.status === 'ready' ? { ...PICK, ...digest } : (digest ?? null))

  return new Hono<SignedIn>()
    .get('/', (c) => c.json(all(c.var.userId).slice(0, readNumber(c, 'limit', 30))))
    .get('/latest', (c) => c.json(whole(all(c.var.userId).find(({ status }) => status === 'ready'))))
    .get('/item', (c) => c.json(whole(all(c.var.userId).find(({ date }) => date === c.req.query('date')))))
    .get('/likes', (c) => c.json(all(c.var.userId).filter(({ feedback }) => feedback)))
    .post('/generate', (c) => {
      const known = all(c.var.userId).find(({ date }) => date === dayKey())
      return c.json(known ?? table.insert(c.var.userId, { date: dayKey(), status: 'generating', pushContent: '' }))
    })
    .post('/:id/feedback', async (c) => {
      const digest = findOwn(table, c.var.userId, c.req.param('id'), '每日精选')
      return c.json(table.update(digest, { feedback: await readBody(c) }))
    })
}
