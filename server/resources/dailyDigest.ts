/** The pick of the day. It takes a few seconds to make, and the list shows it being made. */
import { Hono } from 'hono'
import { readBody, readNumber } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

interface Digest {
  date: string
  status: 'generating' | 'ready'
  pushContent: string
  feedback?: unknown
}
const MAKING_MS = 6000
const DAY_MS = 24 * 3600_000

const BOOK_PICK = {
  intro: '江上起雾的晚上，适合读一段写灯的文字',
  readMinutes: 6,
  book: {
    bookTitle: '《桨声灯影里的秦淮河》',
    author: '朱自清',
    reason: '写夜里的秦淮河，从**灯亮起来的那一刻**慢慢看过去。睡前读正好。',
    excerpt:
      '> 夜幕垂垂地下来时，大小船上都点起灯火。从两重玻璃里映出那辐射着的黄黄的散光，反晕出一片朦胧的烟霭。\n—— 朱自清',
    source: '《桨声灯影里的秦淮河》',
    sourceUrl: 'https://example.com/book',
  },
  articles: [
    {
      title: '滨江步道三期本周末开放',
      url: 'https://example.com/path',
      source: '城市晚报',
      summary: '新的一段连起两座桥，夜里有灯。',
      comment: '晚饭后可以去走走',
    },
    { title: '起雾的早晨，跑步要不要改时间', url: 'https://example.com/fog', comment: '能见度低时靠内侧跑就好' },
  ],
  themes: [{ keyword: '江边', evidence: '起雾的季节' }, { keyword: '散步' }],
}
const APP_PICK = {
  intro: '把零碎的时间看清楚一点。',
  readMinutes: 3,
  book: {
    kind: 'app',
    bookTitle: '时间记录',
    reason: '哪天想不起时间都去哪了，翻一翻就知道。',
    sourceUrl: 'https://example.com/app',
  },
  articles: [],
  themes: [{ keyword: '时间' }],
}

const table = (world: World) => world.records.table<Digest>('dailyDigests')

/** Every second day recommends an app. */
const pickOf = (date: string) => (Math.floor(Date.parse(date) / DAY_MS) % 2 ? APP_PICK : BOOK_PICK)

/** The newest first; what is being made is ready after a while. */
export const digestsOf = (world: World, userId: string) =>
  table(world)
    .all(userId)
    .map((digest) =>
      digest.status === 'generating' && Date.parse(digest.createdAt) + MAKING_MS * world.pace < Date.now()
        ? table(world).update(digest, { status: 'ready', pushContent: pickOf(digest.date).intro })
        : digest,
    )
    .sort((a, b) => b.date.localeCompare(a.date))

export const textOfDigest = ({ date }: Digest): string => JSON.stringify(pickOf(date))

export function dailyDigestRoutes(world: World) {
  const whole = (digest?: Digest) =>
    digest?.status === 'ready' ? { ...pickOf(digest.date), ...digest } : (digest ?? null)
  const all = (userId: string) => digestsOf(world, userId)

  return new Hono<SignedIn>()
    .get('/', (c) => c.json(all(c.var.userId).slice(0, readNumber(c, 'limit', 30))))
    .get('/latest', (c) => c.json(whole(all(c.var.userId)[0])))
    .get('/item', (c) => c.json(whole(all(c.var.userId).find(({ date }) => date === c.req.query('date')))))
    .get('/likes', (c) => c.json(all(c.var.userId).filter(({ feedback }) => feedback)))
    .post('/generate', (c) => {
      const today = userClock(world, c.var.userId).day()
      const yesterday = dayAfter(today, -1)
      const known = all(c.var.userId)
      // The first pick comes with one of the day before, so that there is something to look back to.
      if (!known.length)
        table(world).insert(c.var.userId, { date: yesterday, status: 'ready', pushContent: pickOf(yesterday).intro })
      const pick = known.find(({ date }) => date === today)
      return c.json(pick ?? table(world).insert(c.var.userId, { date: today, status: 'generating', pushContent: '' }))
    })
    .post('/:id/feedback', async (c) => {
      const digest = findOwn(table(world), c.var.userId, c.req.param('id'), '每日精选')
      return c.json(table(world).update(digest, { feedback: await readBody(c) }))
    })
}
