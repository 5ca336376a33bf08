import { normalizeChatMessages } from '../../src/chat/engine/messages/normalizeChatMessages'
import { buildPushItems } from '../../src/shell/drawer/pushItems'
import { digestNotice } from '../assistant/digestCard.ts'
import { addMessage } from '../messages.ts'
import { createTestServer } from '../testServer.ts'
import { readyDigest } from './dailyDigest.ts'

const TODAY = '2026-03-12'

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${TODAY}T11:00:00`) }))
afterEach(() => void vi.useRealTimers())

async function start() {
  const server = createTestServer()
  server.world.pace = 1
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string) => {
    const response = await server.fetch(`/api${path}`, { method, headers: { Authorization: `Bearer ${token}` } })
    return response.json()
  }
  return { ...server, userId: user.id, call }
}

test('a day has one pick, even if the button has started it, and list, page, search, card and drawer show the same', async () => {
  const { world, userId, call, records } = await start()
  const begun = await call('POST', '/daily-digest/generate')
  expect(begun).toMatchObject({ date: TODAY, status: 'generating' })
  const digest = readyDigest(world, userId, TODAY)
  expect(readyDigest(world, userId, TODAY)).toEqual(digest)
  expect(await call('POST', '/daily-digest/generate')).toEqual(digest)
  expect(records('dailyDigests', userId).filter(({ date }) => date === TODAY)).toHaveLength(1)

  const { id, intro, book, pushContent } = digest
  expect(id).toBe(begun.id)
  const [listed] = await call('GET', '/daily-digest?limit=1')
  const shown = [
    listed,
    await call('GET', '/daily-digest/latest'),
    await call('GET', `/daily-digest/item?date=${TODAY}`),
  ]
  expect(shown).toEqual([digest, digest, digest])
  const found = await call('GET', `/search/by-type?type=digest&q=${encodeURIComponent(book.bookTitle)}`)
  expect(found.results).toMatchObject([{ id, title: pushContent }])

  const notice = addMessage(world, userId, { role: 'assistant', ...digestNotice(digest) })
  const { messages } = await call('GET', '/ai/chat-history')
  const [message] = await normalizeChatMessages(messages)
  expect(message).toMatchObject({ noticeType: 'daily_digest', noticeCard: { id, date: TODAY, intro, book } })
  const briefings = await call('GET', '/tracking/briefings')
  const [row] = buildPushItems({ notifications: [], briefings, digest: listed, today: TODAY })
  expect(row).toMatchObject({ id, preview: pushContent, time: '今天' })
  expect(row!.path).toContain(notice.id)
})

test('a pick that an earlier release stored with its text has the same text in the list and on its page', async () => {
  const { world, userId, call } = await start()
  const kept = { date: '2026-03-10', status: 'ready', pushContent: '把零碎的时间看清楚一点。' }
  world.records.table('dailyDigests').insert(userId, kept)
  const [listed] = await call('GET', '/daily-digest')
  expect(listed.pushContent).toContain((await call('GET', '/daily-digest/item?date=2026-03-10')).book.bookTitle)
})
