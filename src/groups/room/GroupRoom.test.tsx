import { toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { clearAllData, db } from '@/localdata/db'
import { registerVaultFiles } from '@/media/private/vaultFiles'
import { GroupsApi } from '@/services/GroupsApi'
import { GroupStreams, type GroupStreamEvent } from '@/services/groupStreams'
import { createTestServer } from '../../../server/testServer'
import { canRecallGroupMessage, withoutPrivateFiles } from '../data/groupMessages'
import { GroupRoom } from './GroupRoom'

let server: ReturnType<typeof createTestServer>
let me: Awaited<ReturnType<typeof server.signIn>>
let friend: typeof me
let groupId: string
let room: GroupRoom
const onGroupUpdated = vi.fn()

/** Sends a request as the friend, on another device. */
async function asFriend<T>(method: string, path: string, body?: object): Promise<T> {
  const headers = { Authorization: `Bearer ${friend.token}` }
  const answer = await server.fetch(`/api/groups${path}`, { method, headers, body: body && JSON.stringify(body) })
  return (await answer.json()) as T
}
const say = (content: string) => asFriend<{ id: string }>('POST', `/${groupId}/messages`, { type: 'text', content })
const state = () => room.store.getState()
const shown = () => state().messages.map(({ content }) => content)
const openRoom = (focusId?: string) => {
  room = new GroupRoom({ groupId, userId: me.user.id, focusId })
  room.open(onGroupUpdated)
  room.show(true)
}

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  localStorage.clear()
  await clearAllData()
  server = createTestServer()
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => server.fetch(url, init))
  me = await server.signIn('13800000001')
  friend = await server.signIn('13800000002')
  apiClient.setToken(me.token)
  localStorage.setItem('userId', me.user.id)
  const group = await GroupsApi.createGroup({ name: '看海', type: 'free' })
  groupId = group.id
  await asFriend('POST', '/join', { code: group.inviteCode })
  // Removes the line that says that the friend has joined, so that the room begins empty.
  const { messages } = await GroupsApi.getMessages(groupId)
  await GroupsApi.deleteMessage(groupId, messages[0]!.id)
})
afterEach(() => {
  room.close()
  vi.restoreAllMocks()
})

test('when a hidden room is shown again, missed messages are loaded and deleted ones are removed', async () => {
  const early = await say('早到的')
  const gone = await say('会删的')
  openRoom()
  await vi.waitFor(() => expect(shown()).toEqual(['早到的', '会删的']))
  await say('当场听到')
  await vi.waitFor(() => expect(shown()).toContain('当场听到'))
  room.show(false)
  onGroupUpdated.mockClear()
  for (let each = 1; each <= 60; each += 1) await say(`第 ${each} 句`)
  await asFriend('DELETE', `/${groupId}/messages/${gone.id}`)
  expect(shown()).toHaveLength(3)

  room.show(true)
  await vi.waitFor(() => expect(shown()).toHaveLength(62))
  // The group may have got another name or other members.
  expect(onGroupUpdated).toHaveBeenCalled()
  expect(shown()).toEqual(['早到的', '当场听到', ...Array.from({ length: 60 }, (_, at) => `第 ${at + 1} 句`)])
  expect(state().messages[0]!.id).toBe(early.id)
})

test('a room that was open only briefly can be read offline', async () => {
  await say('周六见')
  openRoom()
  await vi.waitFor(() => expect(shown()).toEqual(['周六见']))
  room.close()
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  await vi.waitFor(async () => expect(await db.groupSnapshots.count()).toBe(1))
  openRoom()
  await vi.waitFor(() => expect(state()).toMatchObject({ isOffline: true, messages: [{ content: '周六见' }] }))
})

test('when the room is opened, a file that a friend has made private is removed from this device', async () => {
  const followPrivate = vi.fn(async () => undefined)
  registerVaultFiles({ followPrivate } as never)
  const page = (fields: object) => ({ messages: [{ id: 'm', createdAt: '2026-12-24', ...fields }], hasMore: false })
  const answer = vi.spyOn(GroupsApi, 'getMessages').mockResolvedValue(page({ image: { id: 'letter' } }) as never)
  openRoom()
  await vi.waitFor(() => expect(state().messages).toMatchObject([{ image: { id: 'letter' } }]))
  room.close()
  await vi.waitFor(async () => expect(await db.groupSnapshots.count()).toBe(1))
  answer.mockResolvedValue(page({ privacyLocked: true }) as never)
  openRoom()
  await vi.waitFor(() => expect(followPrivate).toHaveBeenCalledWith(['letter']))
})

test('a room opened at an old message keeps its place when it is hidden and shown again', async () => {
  const said: string[] = []
  for (let each = 0; each < 280; each += 1) said.push((await say(`第 ${each} 句`)).id)
  // Returns only the messages around the requested one. The local server also returns all newer ones, but
  // this test needs a room that hasn't loaded them.
  vi.spyOn(GroupsApi, 'getMessagesAround').mockImplementation(async (_, id) => {
    const { messages } = await GroupsApi.getMessages(groupId, undefined, 200)
    const older = await GroupsApi.getMessages(groupId, messages[0]!.id, 200)
    const all = [...older.messages, ...messages]
    const at = all.findIndex((message) => message.id === id)
    return { messages: all.slice(Math.max(at - 15, 0), at + 16), hasMore: at > 15 }
  })
  openRoom(said[20])
  await vi.waitFor(() => expect(shown()).toHaveLength(31))
  room.show(false)
  room.show(true)
  await vi.waitFor(() => expect(shown()).toHaveLength(46))
  expect([shown()[0], shown().at(-1)]).toEqual(['第 5 句', '第 50 句'])
})

test('messages are marked as read only while the room is visible', async () => {
  const readBy = async (id: string) => {
    const page = await asFriend<{ messages: { id: string; readCount: number }[] }>('GET', `/${groupId}/messages`)
    return page.messages.find((message) => message.id === id)?.readCount
  }
  openRoom()
  await vi.waitFor(() => expect(state().isLoading).toBe(false))
  room.show(false)
  const { id } = await say('在吗')
  await room.load()
  expect(shown()).toEqual(['在吗'])
  expect(await readBy(id)).toBe(0)
  room.show(true)
  await vi.waitFor(async () => expect(await readBy(id)).toBe(1))
})

test('a message whose response was lost appears once, and one that never arrived is reported as failed', async () => {
  openRoom()
  await vi.waitFor(() => expect(state().isLoading).toBe(false))
  const path = `/groups/${groupId}/messages`
  server.fail({ path, method: 'POST', drop: true, applied: true, times: 1 })
  await room.sendMessage({ type: 'text', content: '周日去' })
  server.fail({ path, method: 'POST', drop: true, times: 1 })
  await expect(room.sendMessage({ type: 'text', content: '周日去' })).rejects.toThrow()
  expect(shown()).toEqual(['周日去'])
})

test('a message that never arrived is not mistaken for an earlier one with the same text', async () => {
  const path = `/groups/${groupId}/messages`
  await apiClient.post(path, { type: 'text', content: '收到' })
  openRoom()
  await vi.waitFor(() => expect(shown()).toEqual(['收到']))
  server.fail({ path, method: 'POST', drop: true, times: 1 })
  await expect(room.sendMessage({ type: 'text', content: '收到' })).rejects.toThrow()
})

test('a lost response is resolved after the room was closed, and the same text of yesterday does not count', async () => {
  const yesterday = new Date(Date.now() - 86_400_000).toISOString()
  const words = { role: 'user', type: 'text', content: '好', authorId: me.user.id, createdAt: yesterday }
  server.world.records.table('groupMessages').insert(groupId, words)
  const path = `/groups/${groupId}/messages`
  room = new GroupRoom({ groupId, userId: me.user.id })
  server.fail({ path, method: 'POST', drop: true, times: 1 })
  await expect(room.sendMessage({ type: 'text', content: '好' })).rejects.toThrow()

  server.fail({ path, method: 'POST', drop: true, applied: true, times: 1 })
  const sending = room.sendMessage({ type: 'text', content: '好' })
  room.close()
  expect((await sending).content).toBe('好')
})

test('the device stores the last 50 messages, and only the same user can read them', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  for (let each = 1; each <= 60; each += 1) await say(`第 ${each} 句`)
  openRoom()
  await vi.waitFor(() => expect(shown()).toHaveLength(50))
  await room.loadMore()
  await vi.advanceTimersByTimeAsync(1_600)
  await vi.waitFor(async () => expect((await db.groupSnapshots.get(groupId))?.messages).toHaveLength(50))
  room.close()

  server.fail({ path: '/groups', drop: true })
  openRoom()
  await vi.waitFor(() => expect(state().isOffline).toBe(true))
  expect(shown()).toHaveLength(50)
  expect(state()).toMatchObject({ hasMore: true, cursor: state().messages[0]!.id })
  room.close()
  room = new GroupRoom({ groupId, userId: friend.user.id })
  room.open(() => undefined)
  await vi.waitFor(() => expect(state().hasFailed).toBe(true))
  expect(shown()).toEqual([])
  vi.useRealTimers()
})

test('a recalled message is not readable in quotes either', async () => {
  const { id } = await say('别告诉别人')
  openRoom()
  await vi.waitFor(() => expect(shown()).toEqual(['别告诉别人']))
  await room.sendMessage({ type: 'text', content: '好', quotedMessageId: id })
  expect(state().messages[1]!.quoted?.content).toBe('别告诉别人')
  await asFriend('POST', `/${groupId}/messages/${id}/recall`)
  await vi.waitFor(() => expect(state().messages[1]!.quoted?.content).toBe('消息已撤回'))
  await asFriend('DELETE', `/${groupId}/messages/${id}`)
  await vi.waitFor(() => expect(state().messages).toMatchObject([{ content: '好', quoted: null }]))
})

test('when the last message of a room is deleted, the copy on the device is deleted too', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const { id } = await say('说错了')
  openRoom()
  await vi.waitFor(() => expect(shown()).toEqual(['说错了']))
  await vi.advanceTimersByTimeAsync(1_600)
  await vi.waitFor(async () => expect(await db.groupSnapshots.count()).toBe(1))
  await asFriend('DELETE', `/${groupId}/messages/${id}`)
  await vi.waitFor(() => expect(shown()).toEqual([]))
  await vi.advanceTimersByTimeAsync(1_600)
  await vi.waitFor(async () => expect(await db.groupSnapshots.count()).toBe(0))
  vi.useRealTimers()
})

test('the answer of the assistant is streamed, can be stopped, and can be retried after a failure', async () => {
  const told = vi.spyOn(toast, 'info')
  server.world.pace = 0.4
  openRoom()
  await vi.waitFor(() => expect(state().isLoading).toBe(false))
  const grown: string[] = []
  room.store.subscribe(({ aiStreaming }) => aiStreaming?.text && grown.push(aiStreaming.text))
  room.answer.ask({ content: '今天好累' })
  await vi.waitFor(() => expect(shown()).toHaveLength(1))
  expect(state().aiStreaming).toBeNull()
  expect(state().messages[0]!.content).toBe(grown.at(-1))

  room.answer.ask({ content: '今天好累' })
  // Subscribes to the store, because `vi.waitFor` only checks every 50 ms: on a busy machine the short answer may be
  // over by then.
  await new Promise<void>((resolve) => room.store.subscribe(({ aiStreaming }) => aiStreaming?.text && resolve()))
  room.answer.stop()
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith('小汐已停止回复', expect.anything()))
  expect(state()).toMatchObject({ aiStreaming: null, agentError: null, canRetryAgent: false })

  room.answer.ask({ content: '#fail 今天好累' })
  await vi.waitFor(() => expect(state()).toMatchObject({ agentError: '小汐暂时无法回复', canRetryAgent: true }))
})

test('the text of a question is kept until the server has received it', async () => {
  openRoom()
  await vi.waitFor(() => expect(state().isLoading).toBe(false))
  server.fail({ path: `/groups/${groupId}/ai`, status: 503, times: 1 })
  const letGo = vi.fn()
  room.answer.ask({ content: '要带多少水' }, letGo)
  await vi.waitFor(() => expect(state().agentError).toBeTruthy())
  expect(letGo).not.toHaveBeenCalled()
  room.answer.retry()
  await vi.waitFor(() => expect(shown()).toHaveLength(1))
  expect(letGo).toHaveBeenCalledTimes(1)
})

test('an answer ends after two minutes without new text', async () => {
  let hear: (event: GroupStreamEvent) => void = () => undefined
  vi.spyOn(GroupStreams, 'subscribe').mockImplementation((_, handlers) => {
    hear = (event) => handlers.onEvent(event)
    return () => undefined
  })
  openRoom()
  await vi.waitFor(() => expect(state().isLoading).toBe(false))
  vi.useFakeTimers()
  hear({ type: 'ai_started', data: {} })
  vi.advanceTimersByTime(119_000)
  hear({ type: 'ai_delta', data: { delta: '嗯' } })
  vi.advanceTimersByTime(119_000)
  expect(state().aiStreaming).toEqual({ text: '嗯', requestedBy: '', requesterName: '群成员' })
  vi.advanceTimersByTime(1_000)
  expect(state().aiStreaming).toBeNull()
  vi.useRealTimers()
})

test('an old message can be found, and loading continues before it', async () => {
  const ids: string[] = []
  for (let each = 1; each <= 80; each += 1) ids.push((await say(`第 ${each} 句`)).id)
  openRoom()
  await vi.waitFor(() => expect(shown()).toHaveLength(50))
  expect(await room.find(ids[24]!)).toBe(true)
  expect(shown()[0]).toBe('第 10 句')
  await room.loadMore()
  expect(shown()).toHaveLength(80)
  expect(await room.find('nothing')).toBe(false)
})

const at = Date.parse('2026-03-12T12:00:00Z')
const own = {
  id: 'm',
  role: 'user',
  type: 'text',
  createdAt: '2026-03-12T12:00:00Z',
  author: { id: 'me', name: '我' },
} as const

test.each([
  [{}, 120_000, true],
  [{}, 120_001, false],
  [{ recalled: true }, 0, false],
  [{ role: 'assistant' as const }, 0, false],
  [{ author: { id: 'other', name: '他' } }, 0, false],
  [{ createdAt: '不是时间' }, 0, false],
])('a message %j can be recalled after %i ms: %s', (changes, age, expected) => {
  expect(canRecallGroupMessage({ ...own, ...changes }, 'me', at + age)).toBe(expected)
})

test('private files are removed from messages and quotes; unchanged messages keep their objects', () => {
  const image = { id: 'photo', livePhotoVideo: { id: 'motion' } }
  const file = { id: 'letter', filename: '外婆的信.docx' }
  const url = 'https://media.example/photo?Expires=1'
  const messages = [
    own,
    { ...own, id: 'p', type: 'image' as const, image },
    { ...own, id: 'f', type: 'file' as const, content: file.filename, file },
    { ...own, id: 'q1', quoted: { id: 'p', type: 'image', content: '[图片]', thumbnailUrl: url } },
    // The messages that these two quote aren't loaded.
    { ...own, id: 'q2', quoted: { id: 'old', type: 'image', content: '[图片]', mediaUrl: url } },
    { ...own, id: 'q3', quoted: { id: 'older', type: 'file', content: file.filename } },
  ]
  const hide = (fileIds: string[], shownAs: string[] = []) =>
    withoutPrivateFiles(messages, { fileIds, privacy: true, shownAs })
  expect(hide(['else'])).toBe(messages)
  expect(hide(['motion'])[1]).toEqual({ ...messages[1], image: { ...image, livePhotoVideo: null } })
  const hidden = hide(['photo', 'letter'], ['/photo', file.filename])
  expect(hidden[0]).toBe(own)
  expect(hidden.slice(1, 3)).toMatchObject([
    { image: null, privacyLocked: true },
    { file: null, content: '', privacyLocked: true },
  ])
  expect(JSON.stringify(hidden)).not.toMatch(/media.example|外婆/)
  expect(hidden.slice(3).map(({ quoted }) => quoted?.content)).toEqual(['[图片]', '[图片]', '[文件]'])
})
