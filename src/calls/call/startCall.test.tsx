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

test('a call page opened by a link waits for a press, and one opened within the app calls at once', () => {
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

test('interrupting an answer keeps both turns, and the end of the call keeps unfinished sentences', async () => {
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

test('tools on the device also work in a call, and run only once', async () => {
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

test('the call continues without a microphone, and shows a message while there is none', async () => {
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

test('the time that a laptop sleeps counts neither for the length nor for the end of the call', async () => {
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

test('the end of a call does not navigate a user who has left, and does not disturb the next call', async () => {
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

test('a call that was never connected is not saved, and no call is saved for the next user', async () => {
  startCall().leave()
  const call = startCall()
  FakeSocket.last.answer()
  localStorage.setItem('userId', 'somebody else')
  call.leave()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(records()).toEqual([])
})

test('what was said before the connection was lost is kept, and saved only once', async () => {
  const call = startCall()
  FakeSocket.last.answer()
  FakeSocket.last.say('user_asr_done', { text: '明天' })
  // The request arrives, but its response is lost.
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

test('a short loss of connection ends the call, and no new call starts by itself', async () => {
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

test('with a slow server the ended call still closes, and its record waits on the device', async () => {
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
