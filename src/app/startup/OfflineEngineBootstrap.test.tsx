import { act, render } from '@testing-library/react'
import type { SessionStatus } from '@/auth/sessionStatus'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { readChatSnapshot, writeChatSnapshot } from '@/chat/engine/history/chatSnapshots'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { waitForSessionCleanup } from '@/core/session/sessionEnd'
import { db } from '@/localdata/db'
import { enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { addMessage } from '../../../server/messages'
import { createTestServer } from '../../../server/testServer'
import { OfflineEngineBootstrap } from './OfflineEngineBootstrap'

const server = createTestServer()
const pulls = vi.fn()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => {
    if (url.endsWith('/api/diaries')) pulls()
    return server.fetch(url, init)
  })
  // The engine is loaded lazily. Fake timers don't wait for that, so it is loaded before.
  await import('./offlineEngine')
})
afterEach(() => vi.useRealTimers())

test('records are loaded after the first paint, kept when the session expires, and deleted at a sign-out', async () => {
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  const session = (sessionStatus: SessionStatus) => (
    <AuthContext value={{ sessionStatus, user: sessionStatus === 'first-run' ? null : user } as AuthContextValue}>
      <OfflineEngineBootstrap />
    </AuthContext>
  )
  vi.useFakeTimers({ shouldAdvanceTime: false })
  const { rerender } = render(session('online-authed'))
  expect(localStorage.getItem('userId')).toBe(user.id)
  await act(() => vi.advanceTimersByTimeAsync(1_199))
  expect(pulls).not.toHaveBeenCalled()
  await act(() => vi.advanceTimersByTimeAsync(1))
  vi.useRealTimers()
  await vi.waitFor(() => expect(pulls).toHaveBeenCalledTimes(1))

  await diaryRepository.create({ content: '海边', date: new Date() })
  await enqueueOfflineWrite({ entity: 'settings', action: 'update', payload: {}, idempotencyKey: 'a' })
  rerender(session('expired-needs-login'))
  await waitForSessionCleanup()
  expect([localStorage.getItem('userId'), await db.diaries.count()]).toEqual([user.id, 1])

  rerender(session('first-run'))
  await waitForSessionCleanup()
  expect(localStorage.getItem('userId')).toBeNull()
  expect(await Promise.all(db.tables.map((table) => table.count()))).toEqual(db.tables.map(() => 0))
})

test('chat messages that only this device has are kept when the latest messages are cached for offline use', async () => {
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
  const { warmAssistantChatSnapshot } = await import('./offlineEngine')
  const contents = async () => (await readChatSnapshot('chat', user.id))?.messages.map(({ content }) => content)
  addMessage(server.world, user.id, { role: 'user', sessionId: 'chat', content: '早' })
  await warmAssistantChatSnapshot(user.id)
  expect(await contents()).toEqual(['早'])

  const { messages, ...rest } = (await readChatSnapshot('chat', user.id))!
  const stopped = { id: 'bot-temp-1', role: 'assistant', type: 'bot', content: '早上好，今', error: true } as const
  await writeChatSnapshot({ ...rest, messages: [...messages, stopped] })
  await warmAssistantChatSnapshot(user.id)
  expect(await contents()).toEqual(['早', '早上好，今'])

  // After a sign-out during the request, nothing is stored.
  await db.chatSnapshots.clear()
  const warming = warmAssistantChatSnapshot(user.id)
  localStorage.removeItem('userId')
  await warming
  expect(await db.chatSnapshots.count()).toBe(0)
})
