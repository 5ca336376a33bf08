import { renderHook } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { db } from '@/localdata/db'
import { addMessage, messagesOf } from '../../../../server/messages.ts'
import { createTestServer } from '../../../../server/testServer'
import { draftAttachmentsOf } from '../attachments/draftAttachments'
import { putChatCard, useChatCardStore } from '../cards/store'
import { appendChatCard, mergeChatMessages } from '../messages/mergeChatMessages'
import { normalizeChatMessages } from '../messages/normalizeChatMessages'
import { useUiBlockStore } from '../messages/uiBlockStore'
import type { ChatMessage } from '../types'
import { ChatHistory } from './ChatHistory'
import { chatHistoryCache } from './chatHistoryCache'
import { readChatSnapshot, writeChatSnapshot } from './chatSnapshots'
import { withoutEarlyFailures } from './historyParts'
import { sinceCursor } from './newestPage'
import { scrubPrivatizedFiles } from './privacyScrub'
import { useAwaitedAnswer } from './useAwaitedAnswer'

let server: ReturnType<typeof createTestServer>
let asked: string[]

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  server = createTestServer()
  asked = []
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    asked.push(url.replace(/.*\/api/, ''))
    return server.fetch(url, init)
  })
  await signIn('13800000001')
  await db.chatSnapshots.clear()
  chatHistoryCache.clear()
})

async function signIn(phone: string): Promise<void> {
  const { token, user } = await server.signIn(phone)
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
}

const firstPages = () => asked.filter((path) => path.startsWith('/ai/chat-history?')).length
const say = (content: string) =>
  apiClient.post<{ id: string }>('/messages/text', { content, source: 'chat', sessionId: 'chat' })
const textsOf = ({ store }: ChatHistory) => store.getState().messages.map(({ content }) => content)

test('two views share one request, and a third one uses the memory cache', async () => {
  await say('早')
  const [one, two] = [new ChatHistory({ sessionId: 'chat' }), new ChatHistory({ sessionId: 'chat' })]
  await Promise.all([one.open(), two.open()])
  expect([textsOf(one), textsOf(two), firstPages()]).toEqual([['早'], ['早'], 1])
  const three = new ChatHistory({ sessionId: 'chat' })
  await three.open()
  expect([textsOf(three), firstPages()]).toEqual([['早'], 1])
})

test.each([1, 2])(
  'of two messages, %d that another device has deleted disappear here, and stay away offline',
  async (count) => {
    const ids = [await say('早'), await say('晚')].map(({ id }) => id)
    const visit = async () => {
      chatHistoryCache.clear()
      const history = new ChatHistory({ sessionId: 'chat' })
      await history.open()
      const texts = textsOf(history)
      history.close()
      return texts
    }
    await visit()
    await vi.waitFor(async () => expect(await db.chatSnapshots.count()).toBe(1))
    for (const id of ids.slice(0, count)) await apiClient.delete(`/ai/messages/${id}`)
    const left = ['早', '晚'].slice(count)
    expect(await visit()).toEqual(left.length ? left : [expect.stringContaining('有什么想')])
    server.fail({ path: '/ai', status: 503 })
    await vi.waitFor(async () => expect(await visit()).not.toContain('早'))
  },
)

test('a new conversation about a goal begins with the card of the goal', async () => {
  const initialCard = { type: 'goal', id: 'g', title: '多看海', progress: 60 } as const
  const history = new ChatHistory({ sessionId: 'goal:g', scene: 'goal', goalContext: { id: 'g' }, initialCard })
  await history.open()
  expect(history.store.getState().messages.map(({ card }) => card)).toEqual([initialCard, undefined])
  history.close()
  await vi.waitFor(async () => expect(await db.chatSnapshots.count()).toBe(1))
  // The page adds the card again. A card from the stored copy would disappear when the server's messages arrive.
  server.fail({ path: '/ai', status: 503 })
  const again = new ChatHistory({ sessionId: 'goal:g' })
  await again.open()
  expect(again.store.getState().messages.map(({ role }) => role)).toEqual(['assistant'])
})

test('the stored conversation is shown while the server is unreachable, but never to another user', async () => {
  await say('早')
  const online = new ChatHistory({ sessionId: 'chat' })
  await online.open()
  online.close()
  await vi.waitFor(async () => expect(await db.chatSnapshots.count()).toBe(1))
  server.fail({ path: '/ai', status: 503 })
  const offline = new ChatHistory({ sessionId: 'chat' })
  await offline.open()
  expect(textsOf(offline)).toEqual(['早'])
  await signIn('13800000002')
  const stranger = new ChatHistory({ sessionId: 'chat' })
  await stranger.open()
  expect(textsOf(stranger)).toEqual([])
})

/** Keeps a transaction open, like a page that was frozen during a write. Returns a function that ends it. */
function holdCopies(): () => void {
  let isHeld = true
  const rows = db.backendDB().transaction('chatSnapshots', 'readwrite').objectStore('chatSnapshots')
  const hold = () => {
    if (isHeld) rows.get('anything').onsuccess = hold
  }
  hold()
  return () => void (isHeld = false)
}

test.each([
  ['the whole conversation if the server is unreachable', true],
  ['a stopped reply that the server does not have', false],
])('a stored copy that is read late still brings %s', async (_, isAway) => {
  await say('早')
  const first = new ChatHistory({ sessionId: 'chat' })
  await first.open()
  // The reply has an earlier time than the server's copy of the question, but must still be shown after it.
  const createdAt = new Date(Date.now() - 5_000).toISOString()
  const own = { id: 'bot-temp-1', role: 'assistant', type: 'bot', createdAt } as const
  const stopped: ChatMessage = { ...own, content: '先说到', error: true }
  first.setMessages((messages) => [...messages, stopped])
  await leave(first)
  if (isAway) server.fail({ path: '/ai', status: 503 })
  const release = holdCopies()
  const later = new ChatHistory({ sessionId: 'chat' })
  await later.open()
  expect([textsOf(later), later.store.getState().hasMissedOlder]).toEqual([isAway ? [] : ['早'], isAway])
  release()
  await vi.waitFor(() => expect(textsOf(later)).toEqual(['早', '先说到']))
  expect(later.store.getState().hasMissedOlder).toBe(false)
})

test('while the server is unreachable no greeting is shown, and once it is back the conversation is', async () => {
  await say('早')
  const restore = server.fail({ path: '/ai', status: 503 })
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  await history.retryFirstPage()
  expect(history.store.getState()).toMatchObject({ messages: [], isInitializing: false, hasMissedOlder: true })
  restore()
  await history.retryFirstPage()
  expect(textsOf(history)).toEqual(['早'])
})

test('the stored copy is shown before the server responds, and no reply in it is still streaming', async () => {
  await say('早')
  const userId = localStorage.getItem('userId')!
  const leftover = message('bot-temp-1', { type: 'bot', content: '我想', isStreaming: true })
  const row = { key: 'chat', userId, messages: [leftover], cursor: null, hasMore: false, updatedAt: new Date() }
  await db.chatSnapshots.put(row)
  const history = new ChatHistory({ sessionId: 'chat' })
  const shown: unknown[] = []
  history.store.subscribe(({ messages, isInitializing }) => shown.push([isInitializing, messages[0]]))
  await history.open()
  expect(shown[0]).toMatchObject([false, { content: '我想', isStreaming: false, error: true }])
  expect(textsOf(history)).toEqual(['早'])
})

test.each([
  ['was streaming waits for the rest', { isStreaming: true }, true],
  ['was stopped does not wait', { error: true }, false],
])('after a reload, a chat whose reply %s', async (_, reply, isAwaited) => {
  const { id } = await say('在吗')
  const createdAt = new Date().toISOString()
  const messages: ChatMessage[] = [
    { id, rowId: 'user-temp-1', role: 'user', type: 'text', content: '在吗', createdAt },
    { id: 'bot-temp-1', role: 'assistant', type: 'bot', content: '', ...reply, createdAt },
  ]
  const userId = localStorage.getItem('userId')!
  await writeChatSnapshot({ key: 'chat', userId, messages, cursor: null, hasMore: false, updatedAt: new Date() })
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  expect(textsOf(history)).toEqual(['在吗'])
  expect(renderHook(() => useAwaitedAnswer(history.store.getState().messages)).result.current).toBe(isAwaited)
})

test('cards and UI blocks inside a reply are restored from the stored copy', async () => {
  const userId = localStorage.getItem('userId')!
  const spec = { root: 'a', elements: { a: { type: 'Text', props: { text: '海' } } } }
  const goal = { type: 'goal', id: 'g' } as const
  const blocks = () => useUiBlockStore.getState()
  blocks().done('b', spec)
  blocks().answer('b', '先散步')
  putChatCard(goal)
  putChatCard({ type: 'goal', id: 'elsewhere' })
  const messages = [message('1', { type: 'bot', content: '看：[[ui:b]] [[card:goal:g]]' })]
  await writeChatSnapshot({ key: 'chat', userId, messages, cursor: null, hasMore: false, updatedAt: new Date() })
  blocks().clear()
  useChatCardStore.getState().clear()
  await readChatSnapshot('chat', userId)
  expect([blocks().blocks.b?.spec, blocks().answers]).toEqual([spec, { b: '先散步' }])
  expect(useChatCardStore.getState().cards).toEqual({ 'goal:g': goal })
})

test('a choice whose stream was interrupted comes with the history, and so does the answer given on another device', async () => {
  const ask = { type: 'ChatChoice', props: { question: '先做哪件？', options: ['先散步', '先休息'] } }
  const uiSpec = [{ id: 'q', spec: { root: 'a', elements: { a: ask } } }]
  useUiBlockStore.getState().start('q')
  const userId = localStorage.getItem('userId')!
  addMessage(server.world, userId, { role: 'assistant', sessionId: 'chat', content: '你来选：[[ui:q]]', uiSpec })
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  expect(useUiBlockStore.getState().blocks.q).toMatchObject({ status: 'done', spec: uiSpec[0]!.spec })
  await say('先休息')
  await history.sync()
  expect(useUiBlockStore.getState().answers.q).toBe('先休息')
})

test('a message that is sent while the first page is loading stays in the list', async () => {
  await say('早')
  const history = new ChatHistory({ sessionId: 'chat' })
  const opening = history.open()
  history.setMessages(() => [{ id: 'user-temp-1', role: 'user', type: 'text', content: '在吗', sending: true }])
  await opening
  expect(textsOf(history)).toEqual(['早', '在吗'])
})

test('a turn that has more messages than one page keeps its order', async () => {
  const history = new ChatHistory({ sessionId: 'chat' })
  const words = Array.from({ length: 23 }, (_, at) => `第 ${at} 句`)
  for (const content of words) await say(content)
  const opening = history.open()
  const createdAt = new Date().toISOString()
  history.setMessages(() =>
    words.map((content, at) => ({ id: `user-temp-${at}`, role: 'user', type: 'text', content, createdAt })),
  )
  await opening
  expect(textsOf(history)).toEqual(words)
})

const failed = (id: string, fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  role: 'user',
  type: 'text',
  content: id,
  error: true,
  createdAt: new Date().toISOString(),
  ...fields,
})
const leave = async (history: ChatHistory) => {
  history.close()
  await vi.waitFor(async () => {
    const kept = (await db.chatSnapshots.get('chat'))?.messages.map(({ id }) => id)
    expect(kept).toEqual(history.store.getState().messages.map(({ id }) => id))
  })
}

test('a failed question keeps its position when the connection is back and on every later visit', async () => {
  await say('早')
  const restore = server.fail({ path: '/ai', drop: true })
  const first = new ChatHistory({ sessionId: 'chat' })
  await first.open()
  first.setMessages((messages) => [...messages, failed('user-temp-1'), failed('media-batch-1', { type: 'image' })])
  await leave(first)
  const offline = new ChatHistory({ sessionId: 'chat' })
  await offline.open()
  offline.setMessages((messages) => [...messages, failed('user-temp-2')])
  await offline.refreshCopies()
  restore()
  await offline.retryFirstPage()
  expect(textsOf(offline)).toEqual(['早', 'user-temp-1', 'media-batch-1', 'user-temp-2'])
  await leave(offline)
  await new Promise((resolve) => setTimeout(resolve, 5))
  await say('晚')
  const later = new ChatHistory({ sessionId: 'chat' })
  await later.open()
  expect(textsOf(later)).toEqual(['早', 'user-temp-1', 'media-batch-1', 'user-temp-2', '晚'])
  expect(later.store.getState().messages[1]).toMatchObject({ error: true })
})

test('a stopped reply stays below its question after a reload, until the server sends its own copy', async () => {
  await say('早')
  const first = new ChatHistory({ sessionId: 'chat' })
  await first.open()
  // The device's clock is an hour ahead.
  const createdAt = new Date(Date.now() + 3_600_000).toISOString()
  const stopped = message('bot-temp-1', { type: 'bot', content: '早上好，今', error: true, createdAt })
  first.setMessages((messages) => [...messages, stopped])
  await leave(first)
  chatHistoryCache.clear()
  const later = new ChatHistory({ sessionId: 'chat' })
  await later.open()
  expect(later.store.getState().messages).toMatchObject([{ content: '早' }, stopped])
  addMessage(server.world, localStorage.getItem('userId')!, {
    role: 'assistant',
    sessionId: 'chat',
    content: '早上好，今天有风。',
  })
  await later.sync()
  expect(textsOf(later)).toEqual(['早', '早上好，今天有风。'])
  await leave(later)
  const third = new ChatHistory({ sessionId: 'chat' })
  await third.open()
  expect(textsOf(third)).toEqual(['早', '早上好，今天有风。'])
})

test('a failed question that the server has received is not shown twice, and one that was being sent is not shown', async () => {
  const messages = [
    failed('user-temp-1', { content: '早' }),
    failed('media-batch-1', { type: 'image', error: false, sending: true }),
  ]
  const userId = localStorage.getItem('userId')!
  await db.chatSnapshots.put({ key: 'chat', userId, messages, cursor: null, hasMore: false, updatedAt: new Date() })
  await say('早')
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  expect(textsOf(history)).toEqual(['早'])
  expect(history.store.getState().messages[0]!.error).toBeFalsy()
})

test('older pages and new messages are shown in the right order', async () => {
  for (let count = 1; count <= 25; count++) await say(String(count))
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  expect(textsOf(history)).toHaveLength(20)
  await Promise.all([history.loadMore(), history.loadMore()])
  await say('26')
  await history.sync()
  expect(textsOf(history)).toEqual(Array.from({ length: 26 }, (_, at) => String(at + 1)))
  expect(asked.filter((path) => path.includes('cursor='))).toHaveLength(1)
})

const message = (id: string, fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  role: 'assistant',
  type: 'text',
  ...fields,
})

test('a message that is deleted during a sync does not come back with its response', async () => {
  const { id } = await say('早')
  await say('晚')
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  const sync = history.sync()
  history.removeMessages([id])
  await sync
  expect(asked.at(-1)).toContain('since')
  expect(textsOf(history)).toEqual(['晚'])
})

test('a message that was deleted on another device disappears with the next sync, also from the composer that quotes it', async () => {
  const { id } = await say('早')
  await say('晚')
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  const draft = draftAttachmentsOf('chat')
  draft.setState({ quoted: { id, type: 'text', content: '早' } })
  await apiClient.delete(`/ai/messages/${id}`)
  await history.sync()
  expect(textsOf(history)).toEqual(['晚'])
  expect(draft.getState().quoted).toBeNull()
})

test('the server’s copy of a card or of an interrupted reply replaces the local one', () => {
  const card = { type: 'diary', id: 'd1' } as const
  const merged = mergeChatMessages(
    [
      message('u1', { role: 'user', createdAt: '1' }),
      message('card-1', { role: 'system', type: 'card', card, createdAt: '2' }),
      message('bot-temp-1', { error: true, content: '一半', createdAt: '2' }),
    ],
    [
      message('c1', { type: 'card', card, createdAt: '2' }),
      message('r1', { content: '一半，还有一半', createdAt: '3' }),
    ],
  )
  expect(merged.map(({ id }) => id)).toEqual(['u1', 'c1', 'r1'])
})

test('on a device with a fast clock, messages from other tabs are below a reply that is still streaming', () => {
  const streaming = message('bot-temp-1', { isStreaming: true, createdAt: '9' })
  const shown = [message('u1', { role: 'user', createdAt: '1' }), streaming]
  const merged = mergeChatMessages(shown, [message('u2', { role: 'user', createdAt: '3' })])
  expect(merged.map(({ id }) => id)).toEqual(['u1', 'bot-temp-1', 'u2'])
})

test('a repeated reply shows its card only once, and the cards of earlier replies stay', () => {
  const card = (id: string) => message(id, { role: 'system', type: 'card', card: { type: 'workout', id: 'w1' } })
  const said = [card('card-1'), message('u1', { role: 'user' }), card('card-2')]
  expect(appendChatCard(said, card('card-3')).map(({ id }) => id)).toEqual(['card-1', 'u1', 'card-3'])
})

test('a notice that comes after a stopped reply does not replace it', () => {
  const stopped = message('bot-temp-1', { error: true, content: '一半', createdAt: '2' })
  const notice = message('n1', { content: '该散步了', cardType: 'proactive:habit', createdAt: '3' })
  expect(mergeChatMessages([stopped], [notice])).toEqual([stopped, notice])
})

test('an image that is moved into the vault is removed from its message', () => {
  const three = message('m', { type: 'image', imageFileIds: ['a', 'b', 'c'], imageUrls: ['1', '2', '3'] })
  const [two] = scrubPrivatizedFiles([three], { fileIds: ['a'], privacy: true })
  expect(two).toMatchObject({ imageFileIds: ['b', 'c'], imageUrls: ['2', '3'], imageFileId: 'b', imageUrl: '2' })
  const [none] = scrubPrivatizedFiles([three], { fileIds: ['a', 'b', 'c'], privacy: true })
  expect(none).toEqual(message('m', { type: 'image', privacyLocked: true }))
  expect(scrubPrivatizedFiles([none!], { fileIds: ['a'], privacy: false })[0]!.privacyLocked).toBe(false)
})

test('if one of two videos is moved into the vault, its thumbnail disappears from the message', () => {
  const videoFiles = ['a', 'b'].map((id) => ({ id, filename: `${id}.mp4`, url: `/${id}`, thumbnailUrl: `/${id}.jpg` }))
  const both = { videoFileIds: ['a', 'b'], videoFiles, videoUrls: ['/a', '/b'] }
  const first = { videoFileId: 'a', videoFile: videoFiles[0], videoUrl: '/a', thumbnailUrl: '/a.jpg' }
  const two = message('m', { type: 'video', ...both, ...first })
  const [left] = scrubPrivatizedFiles([two], { fileIds: ['a'], privacy: true })
  expect(JSON.stringify(left)).not.toContain('/a')
  expect(left).toMatchObject({ videoFileId: 'b', videoUrl: '/b', thumbnailUrl: '/b.jpg' })
  const [other] = scrubPrivatizedFiles([two], { fileIds: ['b'], privacy: true })
  expect(other).toMatchObject(first)
})

test('quotes and file cards no longer show a file that was moved into the vault', () => {
  const file = { id: 'a', filename: '外婆.png', url: 'https://media.example/a' }
  const quoted = { type: 'image' as const, content: '外婆.png', thumbnailUrl: file.url }
  const messages = [
    message('m', { type: 'image', imageFileId: 'a', imageFile: file, imageUrl: file.url, content: '外婆.png' }),
    message('here', { quotedMessage: { id: 'm', ...quoted } }),
    message('far', { quotedMessage: { id: 'old', ...quoted } }),
    message('stored', { quotedMessage: { id: 'old', type: 'file', fileFile: file, content: '外婆.png' } }),
    message('card', { references: [{ ...file, fileId: 'a', type: 'image' }] as never }),
  ]
  const left = scrubPrivatizedFiles(messages, { fileIds: ['a'], privacy: true, shownAs: ['/a', '外婆.png'] })
  expect(JSON.stringify(left)).not.toMatch(/media.example|外婆/)
  expect(left.slice(1, 3).map(({ quotedMessage }) => quotedMessage?.content)).toEqual(['[图片]', '[图片]'])
  expect(left[4]!.references).toHaveLength(1)
})

test('when an image is deleted, the other images and the text of its message stay', () => {
  const messages = [
    message('set', { type: 'image', imageFileIds: ['a', 'b'], imageUrls: ['1', '2'] }),
    message('words', { type: 'image', imageFileId: 'a', imageUrl: '1', content: '今天的花' }),
    message('bare', { type: 'image', imageFileId: 'a', imageUrl: '1', content: '[图片]' }),
    message('file', { type: 'file', fileFile: { id: 'a', filename: '海.png' }, content: '海.png' }),
  ]
  const left = scrubPrivatizedFiles(messages, { fileIds: ['a'], privacy: false, isDeleted: true })
  expect(left).toMatchObject([{ imageUrls: ['2'] }, { type: 'text', content: '今天的花', privacyLocked: false }])
})

test('a sync asks for messages from a little before the latest one, also on a device with a fast clock', () => {
  const now = Date.now()
  const time = new Date(now).toISOString()
  expect(Date.parse(sinceCursor([message('a', { createdAt: time })]))).toBeLessThanOrEqual(now - 9_900)
  expect(sinceCursor([message('greeting-default', { createdAt: time })])).toBe('1970-01-01T00:00:00.000Z')
  expect(sinceCursor([message('a', { createdAt: '2020-01-01T00:00:00.000Z' })])).toBe('2020-01-01T00:00:00.000Z')
})

test('a malformed item of the history does not affect the others', async () => {
  const items = [
    { id: 'a', role: 'user', type: 'text', content: null, references: 'x', quotedMessage: 3 },
    { role: 'user', type: 'text', content: '没有名字' },
    null,
    { id: 'b', role: 'assistant', type: 'image', imageUrls: 5 },
    { id: 'c', role: 'assistant', type: 'text', content: '好\0的', uiSpec: [null], cards: [null] },
  ]
  const messages = await normalizeChatMessages(items as never)
  expect(messages.map(({ id, content }) => [id, content])).toContainEqual(['c', '好的'])
  expect(messages[0]).toMatchObject({ id: 'a', content: undefined, references: undefined })
  expect(messages.every(({ id }) => id)).toBe(true)
})

const long = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => {
    const createdAt = new Date(Date.UTC(2026, 0, 1, 0, from + at)).toISOString()
    return message(`m${from + at}`, { role: 'user', content: String(from + at), createdAt })
  })

test('a long stored copy shows its last messages first, then older ones without a server, and stays complete', async () => {
  const userId = localStorage.getItem('userId')!
  await db.chatSnapshots.put({
    key: 'chat',
    userId,
    messages: long(1, 60),
    cursor: null,
    hasMore: false,
    updatedAt: new Date(),
  })
  server.fail({ path: '/ai', drop: true })
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  expect(textsOf(history)).toEqual(long(41, 60).map(({ content }) => content))
  await history.loadMore()
  await history.retryFirstPage()
  expect(textsOf(history)).toEqual(long(21, 60).map(({ content }) => content))
  expect(await history.loadAround('m5')).toBe(true)
  expect(textsOf(history)).toHaveLength(60)
  await history.refreshCopies()
  expect((await db.chatSnapshots.get('chat'))!.messages).toHaveLength(60)
})

test('stored messages that are older than the server’s first page stay in the list when it arrives', async () => {
  for (let count = 1; count <= 45; count++) await say(String(count))
  const before = new ChatHistory({ sessionId: 'chat' })
  await before.open()
  await before.loadMore()
  before.close()
  await vi.waitFor(async () => expect((await db.chatSnapshots.get('chat'))?.messages).toHaveLength(40))
  await say('46')
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  expect(textsOf(history)).toEqual(Array.from({ length: 21 }, (_, at) => String(at + 26)))
  await history.loadMore()
  expect(textsOf(history)[0]).toBe('7')
})

/** Opens a conversation with `count` numbered messages, one per minute. */
async function openLongTalk(count: number): Promise<{ history: ChatHistory; ids: string[] }> {
  const userId = localStorage.getItem('userId')!
  const common = { source: 'chat', sessionId: 'chat', goalId: null, role: 'user', type: 'text' } as const
  const ids = long(1, count).map(({ content, createdAt }) => {
    const fields = { ...common, content: content!, timestamp: createdAt!, createdAt }
    return messagesOf(server.world).insert(userId, fields).id
  })
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  return { history, ids }
}
/** Describes which numbered messages are in the list, for example "1-20 41-60". */
function rangesOf(messages: readonly ChatMessage[] = []): string {
  const numbers = messages.map(({ content }) => Number(content))
  const starts = numbers.filter((each, at) => each !== numbers[at - 1]! + 1)
  const ends = numbers.filter((each, at) => each !== numbers[at + 1]! - 1)
  return starts.map((start, at) => `${start}-${ends[at]}`).join(' ')
}
const shownIn = ({ store }: ChatHistory) => rangesOf((store.getState().found ?? store.getState()).messages)
const keptCopy = async () => rangesOf((await db.chatSnapshots.get('chat'))?.messages)

test('from an old message that was found, the list grows in both directions until nothing is missing', async () => {
  const { history, ids } = await openLongTalk(140)
  const older = history.loadMore()
  await history.loadAround(ids[40]!)
  await older
  expect(shownIn(history)).toBe('31-50')
  await history.loadMore()
  expect(shownIn(history)).toBe('11-50')
  // Another device deletes the last message: loading goes on from the one before it.
  messagesOf(server.world).remove(messagesOf(server.world).find(localStorage.getItem('userId')!, ids[49]!)!)
  await history.loadNewer()
  await history.loadNewer()
  expect(shownIn(history)).toBe('11-49 51-69')
  await history.refreshCopies()
  expect(await keptCopy()).toMatch(/^1[02]1-140$/)
  while (history.store.getState().found) await history.loadNewer()
  await history.loadMore()
  expect([shownIn(history), history.store.getState().hasMore]).toEqual(['1-49 51-140', false])
})

test('in a conversation that was empty, a message found by a search belongs to the newest part', async () => {
  const history = new ChatHistory({ sessionId: 'chat' })
  await history.open()
  const { id } = await say('从手机说的')
  await history.loadAround(id)
  expect(history.store.getState().found).toBeUndefined()
  expect(textsOf(history)).toContain('从手机说的')
})

test('messages that come while the user reads an old part are added to the newest part, which is otherwise unchanged', async () => {
  const { history, ids } = await openLongTalk(60)
  await history.loadAround(ids[4]!)
  await say('61')
  await history.sync()
  history.setMessages((messages) => [...messages, message('user-temp-1', { content: '62' })])
  expect(shownIn(history)).toBe('1-14')
  history.leaveFound()
  expect(shownIn(history)).toBe('41-62')
})

test('a changed old message is shown only with its page, but an old one that was written offline is shown at once', async () => {
  const { history, ids } = await openLongTalk(60)
  const userId = localStorage.getItem('userId')!
  const table = messagesOf(server.world)
  for (const at of [5, 50]) table.update(table.find(userId, ids[at]!)!, { quotedMessageId: ids[0] })
  addMessage(server.world, userId, { sessionId: 'chat', content: '0', createdAt: '2025-12-31T00:00:00.000Z' })
  await history.sync()
  expect(shownIn(history)).toBe('0-0 41-60')
  expect(history.store.getState().messages[11]!.quotedMessageId).toBe(ids[0])
})

test('loading older messages before the first page has arrived leaves no gap, not even after a deletion', async () => {
  const { history: before } = await openLongTalk(140)
  await before.loadMore()
  await before.loadMore()
  before.close()
  await vi.waitFor(async () => expect(await keptCopy()).toBe('81-140'))
  const restore = server.fail({ path: '/ai/chat-history', delay: 200 })
  const history = new ChatHistory({ sessionId: 'chat' })
  const opening = history.open()
  await vi.waitFor(() => expect(shownIn(history)).toBe('121-140'))
  await history.loadMore()
  await opening
  restore()
  expect(shownIn(history)).toBe('101-140')
  await history.loadMore()
  const [first] = history.store.getState().messages
  await apiClient.delete(`/ai/messages/${first!.id}`)
  history.removeMessages([first!.id])
  await history.loadMore()
  expect(shownIn(history)).toBe('61-80 82-140')
})

test('an old failed question is hidden until the list has been loaded back to its time', () => {
  const messages = [failed('user-temp-1'), message('m')]
  expect(withoutEarlyFailures(messages, true)).toEqual([messages[1]])
  expect(withoutEarlyFailures(messages, false)).toBe(messages)
})
