import type { ChatEvent } from './assistant/ReplyWriter.ts'
import { addMessage, messagesOf } from './messages.ts'
import { cardMakers } from './scenes/cards.ts'
import { createTestServer } from './testServer.ts'

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const headers = { Authorization: `Bearer ${token}` }
  const get = async (path: string) => (await server.fetch(`/api/ai${path}`, { headers })).json()
  const ask = (content: string, query = {}) =>
    server.fetch(`/api/ai/chat/stream?${new URLSearchParams({ content, streamId: 's1', ...query }).toString()}`, {
      headers,
    })
  const stop = () =>
    server.fetch('/api/ai/chat/stop', { method: 'POST', headers, body: JSON.stringify({ streamId: 's1' }) })
  return { server, get, ask, stop }
}

const eventsOf = (text: string) =>
  text
    .split('\n')
    .filter((line) => line.startsWith('data: '))
    .map((line) => JSON.parse(line.slice(6)) as ChatEvent)

const textOf = (events: ChatEvent[]) =>
  events
    .filter(({ type }) => type === 'content')
    .map(({ data }) => data)
    .join('')

test('a reply is streamed in chunks and stored under the id in the "done" event', async () => {
  const { get, ask } = await start()
  const context = JSON.stringify({ type: 'general', replySuggestions: true })
  const events = eventsOf(await (await ask('你好', { context })).text())
  const done = events.at(-1)?.data as { id: string; suggestedReplies: string[] }
  expect(events[0]?.type).toBe('user_message')
  expect(events.length).toBeGreaterThan(4)
  expect(done.suggestedReplies).toHaveLength(2)

  const { messages } = await get('/chat-history')
  expect(messages.map(({ role }: { role: string }) => role)).toEqual(['user', 'assistant'])
  expect(messages[1]).toMatchObject({ id: done.id, content: textOf(events) })
  expect((await get(`/chat-history/since?since=${messages[0].updatedAt}`)).messages).toHaveLength(1)
})

test('a device that loads changed messages in steps gets all messages that were changed at the same time', async () => {
  const { server, get } = await start()
  const { user } = await server.signIn()
  const ids = ['一', '二', '三'].map((content) => addMessage(server.world, user.id, { content }).id)
  const { updatedAt } = messagesOf(server.world).all(user.id).at(-1)!
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 1000 })
  messagesOf(server.world).updateMany(user.id, new Map(ids.map((id) => [id, {}])))
  vi.useRealTimers()
  const first = await get(`/chat-history/since?since=${updatedAt}&limit=2`)
  const next = await get(`/chat-history/since?since=${first.nextSince}&limit=2`)
  expect([...first.messages, ...next.messages].map(({ id }: { id: string }) => id)).toEqual(ids)
})

test('on a full disk the chat says that the disk is full', async () => {
  const { server, ask } = await start()
  const full = Object.assign(new Error(), { code: 'SQLITE_FULL' })
  vi.spyOn(server.world.records.table('messages'), 'insert').mockThrow(full)
  expect(await (await ask('你好')).text()).toContain('磁盘满了')
})

test('a hashtag such as #day1 adds invented records only if scene words are turned on', async () => {
  const { server, ask } = await start()
  const { user } = await server.signIn()
  const countAfter = async (playsScenes: boolean) => {
    server.world.playsScenes = playsScenes
    await (await ask('#day1 跑了 5 公里', { streamId: String(playsScenes) })).text()
    return server.records('todos', user.id).length
  }
  expect(await countAfter(false)).toBe(0)
  expect(await countAfter(true)).toBeGreaterThan(0)
})

test.each([
  ['#break-before', 0, 0],
  ['#break-after', 1, 1],
])('%s loses the connection after %i questions and %i answers are stored', async (word, asked, answered) => {
  const { get, ask } = await start()
  await expect((await ask(word)).text()).rejects.toThrow()
  await new Promise((resolve) => setTimeout(resolve, 50))
  await vi.waitFor(async () => {
    const { messages } = await get('/chat-history')
    const count = (role: string) => messages.filter((message: { role: string }) => message.role === role).length
    expect([count('user'), count('assistant')]).toEqual([asked, answered])
  })
})

test('a request that the browser repeats by itself starts no second reply', async () => {
  const { server, get, ask } = await start()
  server.world.pace = 0.1
  const [first, again] = [await ask('你好'), await ask('你好')]
  const events = eventsOf(await first.text())
  expect(eventsOf(await again.text())).toEqual(events)
  expect(eventsOf(await (await ask('你好')).text())).toEqual(events)
  expect((await get('/chat-history')).messages).toHaveLength(2)
})

test('a long reply stands below its question, above what the user has written in another tab meanwhile', async () => {
  const { server, get, ask } = await start()
  server.world.pace = 0.05
  const [long, short] = [await ask('#slow'), await ask('你好', { streamId: 's2' })]
  const done = (await Promise.all([long.text(), short.text()])).map((text) => eventsOf(text).at(-1)?.data)
  const { messages } = await get('/chat-history')
  const ids = (done as { id: string }[]).map(({ id }) => id)
  expect(messages.map(({ id, role, content }: Record<string, string>) => (role === 'user' ? content : id))).toEqual([
    '#slow',
    ids[0],
    '你好',
    ids[1],
  ])
  // The app sorts messages by `createdAt`.
  const times = messages.map(({ createdAt }: { createdAt: string }) => createdAt)
  expect(times).toEqual([...new Set<string>(times)].sort())
  expect(done[0]).toMatchObject({ timestamp: times[1] })
  // The reply is new since it was finished: the user may have left the chat before that.
  const { tabs } = await get('/../tracking/tab-badges')
  expect(tabs.assistant.latestAt > times.at(-1)).toBe(true)
})

test('a stopped reply ends and is not stored', async () => {
  const { server, get, ask, stop } = await start()
  server.world.pace = 1
  const answer = await ask('#slow')
  await stop()
  server.world.pace = 0
  expect(eventsOf(await answer.text()).map(({ type }) => type)).toEqual(['user_message'])
  expect((await get('/chat-history')).messages).toHaveLength(1)
}, 10_000)

test('a question that arrives after its own stop request is neither stored nor answered', async () => {
  const { get, ask, stop } = await start()
  await stop()
  expect(eventsOf(await (await ask('#remember 海')).text())).toEqual([])
  expect((await get('/chat-history')).messages).toEqual([])
})

test('a message that follows a reply with a card in the same millisecond gets another timestamp', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { get, ask } = await start()
  await (await ask('#card habit')).text()
  await (await ask('你好', { streamId: 's2' })).text()
  const { messages } = await get('/chat-history')
  const times = messages.map(({ timestamp }: { timestamp: string }) => timestamp)
  expect(times).toEqual([...new Set(times)])
  vi.useRealTimers()
})

test('cards shown beside the text are stored in the history as messages', async () => {
  const { get, ask } = await start()
  await (await ask('#card all')).text()
  const { messages } = await get('/chat-history')
  expect(messages.filter(({ type }: { type: string }) => type === 'card')).toHaveLength(
    Object.keys(cardMakers()).length,
  )
})

test.each(['5', 5, [null], {}])('invalid references %j do not break the message list', async (references) => {
  const server = createTestServer()
  const { token } = await server.signIn()
  const ask = (method: string, path: string, body?: object) =>
    server.fetch(`/api${path}`, { method, headers: { Authorization: `Bearer ${token}` }, body: JSON.stringify(body) })
  await ask('POST', '/messages/text', { content: '早', references })
  await (await ask('GET', `/ai/chat/stream?content=${'早'}&references=${JSON.stringify(references)}`)).text()
  expect((await ask('GET', '/messages')).status).toBe(200)
})

test.each([
  ['目标', '一个目标：每月买书不超过 200 元，早睡'],
  ['日记', '一篇日记：今天买了杯 26 元的咖啡'],
  ['记账', '一笔记账：餐饮 26元'],
])('a shared %s card gets a comment, and its text is not taken for a request', async (name, shared) => {
  const { ask } = await start()
  const events = eventsOf(await (await ask(`[${name}卡片]\n标题：早睡\n[/${name}卡片]\n\n分享了${shared}`)).text())
  expect(textOf(events)).toMatch(/一步一步来|看[过到]了/)
  expect(events.some(({ type }) => type === 'tool_result')).toBe(false)
})
