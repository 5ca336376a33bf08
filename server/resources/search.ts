/** Search over the user's records, the searches made before, and how many records each day has. */
import { Hono, type Context } from 'hono'
import { asText, readBody, readNumber } from '../answers.ts'
import { searchGroups } from '../groups/groupWords.ts'
import { describeMedia, mediaOf } from '../media.ts'
import { isPrivate, messagesOf } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { callRecordsOf, momentOfCall } from './callRecords.ts'
import { digestsOf, textOfDigest } from './dailyDigest.ts'
import { isDiaryAbout, listDiaries } from './diaries.ts'
import { listGoals } from './goals.ts'
import { withoutCompanions } from './livePhotos.ts'
import { countByDay, writtenDays } from './notes.ts'
import { todosOf } from './todos.ts'
import { isLiving } from './trash.ts'
import { webPagesOf } from './webPages.ts'

interface Hit {
  id: string
  type: string
  title: string
  date: string
  extra: Record<string, unknown>
}
const KINDS = [
  'diary',
  'note',
  'chat',
  'group',
  'goal',
  'photo',
  'video',
  'todo',
  'webpage',
  'call',
  'attachment',
  'digest',
]
const HITS_OF_A_KIND = 10
/** An excerpt may end within the address of a picture, which would then stand there as text. */
const LINK = /!?\[([^[\]]{0,1000})\]\([^[)\s]{0,1000}\)/g
const KEPT_SEARCHES = 20

export function searchRoutes(world: World) {
  const history = world.records.table<{ keyword: string }>('searchHistory')
  const routes = new Hono<SignedIn>()

  const find = (c: Context<SignedIn>, type: string, typed: string, date = ''): Hit[] => {
    const { userId } = c.var
    // A phone's keyboard puts a blank behind the word that it proposes.
    const query = typed.trim()
    // Days are the user's own, as in the calendar; what has only a day must not be moved to another zone.
    const { day } = userClock(world, userId)
    const dayOf = (moment: string) => (moment.length > 10 && type !== 'diary' ? day(moment) : moment.slice(0, 10))
    const isAsked = (hit: Hit) => !date || dayOf(hit.date) === date
    const isAbout = (text: string) => text.toLowerCase().includes(query.toLowerCase())
    /** What stands around the words that were looked for; of a short text all. */
    const excerpt = (whole: string) => {
      const text = whole.replace(LINK, '$1')
      const at = text.toLowerCase().indexOf(query.toLowerCase())
      return at < 80 ? text.slice(0, 100) : `…${text.slice(at - 20, at + 80)}`
    }
    const messages = (source: string) =>
      messagesOf(world)
        .all(userId)
        .filter((message) => message.source === source && message.content && isAbout(message.content))
        .filter((message) => !isPrivate(world, message))
        .map(({ id, content, date: toldDay, createdAt, sessionId, audioFileId, duration }) => {
          const voice = audioFileId ? mediaOf(world).find(userId, audioFileId) : undefined
          const audioUrl = voice && describeMedia(world, c, voice).url
          return {
            id,
            type,
            title: excerpt(content),
            date: asText(toldDay).slice(0, 10) || createdAt,
            extra: { sessionId, audioUrl, duration },
          }
        })
    const files = (kind: string) =>
      withoutCompanions(mediaOf(world).all(userId).filter(isLiving))
        .filter((media) => media.type === kind && isAbout(media.filename))
        .map((media) => {
          const { url } = describeMedia(world, c, media)
          // The viewer opens what the hit shows.
          const { locationName: location, shotAt = null } = media
          const extra = kind === 'image' ? { thumbnailUrl: url, imageUrl: url, location, shotAt } : {}
          return { id: media.id, type, title: media.filename, date: media.createdAt, extra }
        })
    const finders: Record<string, () => Hit[]> = {
      diary: () =>
        listDiaries(world, userId)
          .filter((diary) => isDiaryAbout(diary, query))
          .map(({ id, content, date: day, location }) => ({
            id,
            type,
            title: excerpt(content),
            date: day,
            extra: { location },
          })),
      note: () => messages('daily_note'),
      chat: () => messages('chat'),
      group: () => searchGroups(world, userId, isAbout).map((hit) => ({ ...hit, title: excerpt(hit.title) })),
      goal: () =>
        listGoals(world, userId)
          .filter((goal) => isAbout(`${goal.title} ${goal.description}`))
          .map(({ id, title, createdAt }) => ({ id, type, title, date: createdAt, extra: {} })),
      todo: () =>
        todosOf(world)
          .all(userId)
          .filter(({ title }) => isAbout(title))
          .map(({ id, title, date: day }) => ({ id, type, title, date: day, extra: {} })),
      photo: () => files('image'),
      video: () => files('video'),
      attachment: () => files('file'),
      webpage: () =>
        webPagesOf(world)
          .all(userId)
          .filter((page) => isLiving(page) && isAbout(`${page.title ?? ''} ${page.description ?? ''}`))
          .map(({ id, title, createdAt }) => ({ id, type, title, date: createdAt, extra: {} })),
      call: () =>
        callRecordsOf(world)
          .all(userId)
          .filter(({ summary, transcript }) =>
            isAbout([summary, ...transcript.map(({ content }) => content)].join(' ')),
          )
          .map((call) => ({
            id: call.id,
            type,
            title: call.summary || '语音通话',
            date: momentOfCall(call),
            extra: {},
          })),
      digest: () =>
        digestsOf(world, userId)
          .filter((pick) => isAbout(textOfDigest(pick)))
          .map((pick) => ({ id: pick.id, type, title: pick.pushContent, date: pick.date, extra: {} })),
    }
    const hits = finders[type]?.().filter(isAsked) ?? []
    return hits.sort((a, b) => b.date.localeCompare(a.date))
  }

  routes.get('/', (c) => {
    const { q = '', date } = c.req.query()
    return c.json(KINDS.flatMap((kind) => find(c, kind, q, date).slice(0, HITS_OF_A_KIND)))
  })
  routes.get('/by-type', (c) => {
    const { type = '', q = '', date } = c.req.query()
    const pageSize = readNumber(c, 'pageSize', HITS_OF_A_KIND, 100) || HITS_OF_A_KIND
    const end = (readNumber(c, 'page', 1, Infinity) || 1) * pageSize
    const hits = find(c, type, q, date)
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
