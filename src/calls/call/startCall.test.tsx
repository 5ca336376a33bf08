import { act, fireEvent, render, screen } from '@testing-library/react'
import { registerDeviceTool } from '@/chat/engine/tools/deviceTools'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { signInTo } from '@/core/session/testSession'
import { drainOutbox } from '@/localdata/outbox/drainOutbox'
import { countPendingOutbox } from '@/localdata/outbox/outbox'
import { createTestServer } from '../../../server/testServer'
import { CallPage } from '../screen/CallPage'
import { CallStore } from './CallStore'
import { CallWebSocketClient } from './CallWebSocketClient'
import { FakeSocket } from './FakeSocket'
import { sendWaitingCall } from './finishCallRecord'
import { startCall } from './startCall'

const server = createTestServer()
let userId = ''
const records = () =>
  server.records<{ transcript: { content: string }[]; durationSec: number; endedAt: string }>('callRecords', userId)
const setPressed = (hasBeenActive: boolean) => Object.assign(navigator, { userActivation: { hasBeenActive } })
const saidIn = () => records().map(({ transcript }) => transcript.map(({ content }) => content))

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('WebSocket', FakeSocket)
  userId = (await signInTo(server)).id
  appRouter.replace('/call')
  setPressed(true)
})

test('a call that only a link has opened waits for a press; one from within the app begins at once', () => {
  setPressed(false)
  const open = vi.spyOn(CallWebSocketClient.prototype, 'connect')
  const opened = render(<CallPage />)
  expect(open).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('button', { name: '打电话' }))
  expect(open).toHaveBeenCalledOnce()
  opened.unmount()
  setPressed(true)
  render(<CallPage />)
  expect(open).toHaveBeenCalledTimes(2)
})

test('talking over an answer keeps both turns, and the end keeps the words that it cuts off', async () => {
  const call = startCall()
  const socket = FakeSocket.last
  socket.answer()
  socket.say('assistant_start')
  socket.say('assistant_text', { text: '今天' })
  socket.say('assistant_text', { text: '有雨' })
  socket.say('user_start')
  socket.say('user_asr_done', { text: '等等' })
  socket.say('user_asr_done', { text: ' ' })
  socket.say('assistant_start')
  socket.say('assistant_text', { text: '好，我' })
  call.endCall()
  socket.say('error', { message: '断了' })
  expect(CallStore.getState()).toMatchObject({ status: 'calling', assistantText: '好，我' })
  expect(CallStore.getState().error).not.toBe('断了')
  socket.say('ended')
  socket.close()
  await vi.waitFor(() => expect(window.location.pathname).toBe('/'))
  await vi.waitFor(() => expect(saidIn()).toEqual([['今天有雨', '等等', '好，我']]))
  call.leave()
})

test('what 小汐 does on the device it does in a call, too, and once', async () => {
  const start = vi.fn()
  registerDeviceTool('control_app_focus', async () => start)
  const call = startCall()
  const socket = FakeSocket.last
  socket.answer()
  const step = { callId: '1', name: 'control_app_focus', success: true }
  socket.say('tool_call', step)
  socket.say('tool_result', { ...step, data: { action: 'start' } })
  socket.say('tool_result', step)
  await vi.waitFor(() => expect(start.mock.calls).toEqual([[{ action: 'start' }]]))
  call.leave()
})

test('the call goes on without a microphone, which is said as long as there is none', async () => {
  render(<CallPage />)
  act(() => FakeSocket.last.answer())
  expect(await screen.findByText('麦克风不可用，请检查权限后重试')).toBeTruthy()
  act(() => FakeSocket.last.say('error', { message: '没听清' }))
  expect(screen.queryByText('麦克风不可用，请检查权限后重试')).toBeNull()
  act(() => CallStore.setState({ error: undefined }))
  fireEvent.click(screen.getByRole('button', { name: '重新打开麦克风' }))
  expect(await screen.findByText('麦克风不可用，请检查权限后重试')).toBeTruthy()
  expect(CallStore.getState()).toMatchObject({ status: 'calling', muted: false })
})

test('the hours that a laptop sleeps are no part of the call, nor is it told as one of later', async () => {
  vi.useFakeTimers()
  const startedAt = Date.now()
  const call = startCall()
  FakeSocket.last.answer()
  await vi.advanceTimersByTimeAsync(4000)
  vi.setSystemTime(Date.now() + 3 * 3_600_000)
  await vi.advanceTimersByTimeAsync(1000)
  expect(CallStore.getState().durationSec).toBe(64)
  call.leave()
  vi.useRealTimers()
  await vi.waitFor(() => expect(records()).toHaveLength(1))
  expect(Date.parse(records()[0]!.endedAt)).toBe(startedAt + 64_000)
})

test('who leaves is not pulled back, and the next call is not disturbed', async () => {
  const first = startCall()
  FakeSocket.last.answer()
  FakeSocket.last.say('user_asr_done', { text: '一' })
  first.leave()
  const second = startCall()
  FakeSocket.last.answer()
  await vi.waitFor(() => expect(saidIn()).toEqual([['一']]))
  await new Promise((resolve) => setTimeout(resolve, 800))
  expect([window.location.pathname, CallStore.getState().status]).toEqual(['/call', 'calling'])
  appRouter.replace('/diaries')
  second.leave()
  await vi.waitFor(() => expect(records()).toHaveLength(2))
  await new Promise((resolve) => setTimeout(resolve, 800))
  expect(window.location.pathname).toBe('/diaries')
})

test('a call that never came about is not kept, and none reaches the next user', async () => {
  startCall().leave()
  const call = startCall()
  FakeSocket.last.answer()
  localStorage.setItem('userId', 'somebody else')
  call.leave()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(records()).toEqual([])
})

test('what was said before the link broke is kept, and stands once at the server', async () => {
  const call = startCall()
  FakeSocket.last.answer()
  FakeSocket.last.say('user_asr_done', { text: '明天' })
  // The answer is lost, not the request.
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    await server.fetch(...request)
    throw new TypeError('Failed to fetch')
  })
  FakeSocket.last.close()
  await vi.waitFor(async () => expect(await countPendingOutbox()).toBe(1))
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  expect(await drainOutbox({ send: sendWaitingCall })).toMatchObject({ succeeded: [{ entity: 'call-record' }] })
  expect(saidIn()).toEqual([['明天']])
  call.leave()
})

test('a link that is gone for a moment ends the call, and no other begins by itself', async () => {
  render(<CallPage />)
  const socket = FakeSocket.last
  socket.answer()
  act(() => socket.say('user_asr_done', { text: '明天' }))
  act(() => networkStatusMonitor.holdOffline(true))
  act(() => networkStatusMonitor.holdOffline(false))
  screen.getByText('语音通话需要联网')
  await vi.waitFor(() => expect(window.location.pathname).toBe('/'))
  expect(FakeSocket.last).toBe(socket)
  await vi.waitFor(() => expect(saidIn()).toEqual([['明天']]))
})

test('a slow server keeps nobody on the dead screen; what was said waits on the device', async () => {
  const call = startCall()
  FakeSocket.last.answer()
  FakeSocket.last.say('user_asr_done', { text: '明天' })
  let answer = () => undefined as void
  const isAsked = new Promise<void>((resolve) => (answer = resolve))
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    await isAsked
    return server.fetch(...request)
  })
  FakeSocket.last.say('ended')
  await vi.waitFor(() => expect(window.location.pathname).toBe('/'))
  expect([await countPendingOutbox(), saidIn()]).toEqual([1, []])
  answer()
  await vi.waitFor(async () => expect([await countPendingOutbox(), saidIn()]).toEqual([0, [['明天']]]))
  call.leave()
})

test('closing the window in the middle of a call keeps what was said', async () => {
  const call = startCall()
  FakeSocket.last.answer()
  FakeSocket.last.say('assistant_text', { text: '好，' })
  window.dispatchEvent(new Event('pagehide'))
  await vi.waitFor(() => expect(saidIn()).toEqual([['好，']]))
  call.leave()
})
