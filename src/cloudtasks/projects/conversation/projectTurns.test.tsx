import { saveAuthSession } from '@/auth/sessionRecord'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { durableStore } from '@/core/storage/durableStore'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { ProjectsApi } from '@/services/ProjectsApi'
import { createTestServer } from '../../../../server/testServer'
import { forgetPendingMessages } from '../../thread/pendingMessages'
import { countTurnsInMemory, turnQueueOf } from '../../thread/turnQueueOf'
import { deleteProject } from '../manage/projectDeletion'
import { pickCurrentTurn } from '../turnTexts'
import { ProjectFeed, projectSession } from './ProjectFeed'
import { deliverTo, projectTurns, steerNow } from './useProjectTurns'

const server = createTestServer()

/** Runs tasks one after the other, as the browser's Web Locks do across all windows. */
let last: Promise<unknown> = Promise.resolve()
const locks = {
  request: (_name: string, task: () => Promise<unknown>) => (last = last.catch(() => undefined).then(task)),
}

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  Object.defineProperty(navigator, 'locks', { value: locks, configurable: true })
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  const { token, user } = await server.signIn()
  localStorage.setItem('userId', user.id)
  saveAuthSession(token, user)
  apiClient.setToken(token)
})
afterEach(() => server.dispose())

async function open() {
  const { id: projectId } = await ProjectsApi.create({ name: '春游' })
  const { conversation } = await ProjectConversationApi.create(projectId, { prompt: '写一页' })
  const { id } = conversation
  const turns = async () => (await ProjectConversationApi.detail(id)).turns
  const finish = async () => {
    await vi.waitFor(async () => {
      server.tick()
      expect((await turns()).at(-1)?.status).toBe('done')
    })
  }
  const window = () => {
    const queue = projectTurns(id)
    const feed = new ProjectFeed(id)
    queue.enter(deliverTo(feed))
    return { queue, feed, look: async () => queue.follow(pickCurrentTurn(await turns())) }
  }
  const prompts = async () => (await turns()).map(({ promptPreview }) => promptPreview)
  return { id, projectId, finish, window, prompts }
}
const say = (content: string) => ({ id: content, content, attachments: [] })
const readPending = (id: string) => projectTurns(id).store.getState().items

test('one message is sent per turn, in order, with any number of windows and after a reload', async () => {
  const { id, finish, window, prompts } = await open()
  const first = window()
  await first.look()
  first.queue.add(say('甲'))
  first.queue.add(say('乙'))
  const second = window()
  await second.look()
  expect(second.queue.store.getState().items).toHaveLength(2)
  await finish()
  await Promise.all([first.look(), second.look()])
  await vi.waitFor(async () => expect(await prompts()).toEqual(['写一页', '甲']))
  await vi.waitFor(() => expect(readPending(id).map(({ content }) => content)).toEqual(['乙']))

  const reopened = window()
  await finish()
  await reopened.look()
  expect(await prompts()).toHaveLength(2)
  // Clearing another user's messages must not remove these.
  forgetPendingMessages('somebody else')
  expect(readPending(id)).toHaveLength(1)
  forgetPendingMessages(localStorage.getItem('userId')!)
  expect(readPending(id)).toEqual([])
})

test('a message makes only one turn, even if its response is lost or its window closes too early', async () => {
  const { id, finish, window, prompts } = await open()
  const { queue, look } = window()
  await look()
  queue.add(say('甲'))
  const lose = { method: 'POST', path: `/project-conversations/${id}/turns`, drop: true, applied: true, times: 1 }
  server.fail(lose)
  await finish()
  await look()
  await vi.waitFor(() => expect(readPending(id)).toEqual([]))
  expect(await prompts()).toEqual(['写一页', '甲'])

  const reopened = window()
  reopened.queue.add(say('甲'))
  await reopened.look()
  await finish()
  await reopened.look()
  await vi.waitFor(() => expect(readPending(id)).toEqual([]))
  expect(await prompts()).toHaveLength(2)
})

test('a refused message returns to the front of the queue and waits for the user', async () => {
  const { id, finish, window, prompts } = await open()
  const { queue, look } = window()
  await look()
  queue.add(say('甲'))
  queue.add(say('乙'))
  server.fail({ path: `/project-conversations/${id}/turns`, status: 500, times: 2 })
  await finish()
  await look()
  await vi.waitFor(() => expect(queue.store.getState().error).toBeTruthy())
  expect(readPending(id).map(({ content }) => content)).toEqual(['甲', '乙'])
  queue.retry()
  await vi.waitFor(async () => expect(await prompts()).toEqual(['写一页', '甲']))
})

test('the next message is sent even if the turn has ended before the first poll', async () => {
  const { finish, window, prompts } = await open()
  const { queue, look } = window()
  await look()
  queue.add(say('甲'))
  queue.add(say('乙'))
  await finish()
  await look()
  await vi.waitFor(async () => expect(await prompts()).toEqual(['写一页', '甲']))
  await finish()
  await vi.waitFor(async () => {
    await look()
    expect(await prompts()).toEqual(['写一页', '甲', '乙'])
  })
})

test('if the storage of the device is full, messages wait in memory, also after leaving the page', async () => {
  const { id, finish, window, prompts } = await open()
  const { queue, look } = window()
  await look()
  vi.spyOn(durableStore, 'write').mockImplementation(() => {
    throw new Error('full')
  })
  queue.add(say('甲'))
  queue.add(say('乙'))
  expect(readPending(id)).toHaveLength(2)
  await finish()
  await look()
  await vi.waitFor(async () => expect(await prompts()).toEqual(['写一页', '甲']))
  await vi.waitFor(() => expect(queue.store.getState().items).toHaveLength(1))
  vi.restoreAllMocks()
})

test('a text can be sent to the running turn at once, but a message with files stays in the queue', async () => {
  const { id, window, prompts } = await open()
  const { queue, feed, look } = window()
  await look()
  queue.add(say('加上地点'))
  queue.add({ id: 'f', content: '看这张图', attachments: [{ fileId: 'f' }] })
  for (const item of queue.store.getState().items) await steerNow(queue, feed, item.id)
  expect(readPending(id).map(({ content }) => content)).toEqual(['看这张图'])
  expect(await prompts()).toEqual(['写一页'])
  expect((await ProjectConversationApi.detail(id)).steeringReceipts).toMatchObject([{ content: '加上地点' }])
})

test('deleting a project also deletes its queued messages and recordings', async () => {
  const { id, projectId, finish, window } = await open()
  window().queue.add(say('甲'))
  const recording = { id: 'r', displayMessages: [], isDue: true, prepare: vi.fn(), release: vi.fn() }
  turnQueueOf(chatScopeKey({ sessionId: projectSession(id) })).add(recording)
  await finish()
  await deleteProject(await ProjectsApi.get(projectId))
  expect([readPending(id), countTurnsInMemory()]).toEqual([[], 0])
})
