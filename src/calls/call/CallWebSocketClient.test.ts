/*
 * Drives the client through a fake socket and checks what it sends and reports. `call` connects a
 * new client and collects the values passed to its callbacks in `heard`.
 */
import { CallWebSocketClient } from './CallWebSocketClient'
import { FakeSocket } from './FakeSocket'

beforeEach(() => {
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal('localStorage', { getItem: () => 'key' })
})

function call() {
  const onEnded = vi.fn()
  const heard: unknown[] = []
  const client = new CallWebSocketClient({
    onEnded,
    onAssistantDone: (exitIntent) => heard.push(exitIntent),
    onToolResult: ({ approvalId }) => heard.push(approvalId),
    onError: (message) => heard.push(message),
  })
  client.connect('warm', '')
  return { client, onEnded, heard, socket: FakeSocket.last }
}

/**
 * Marks a frame by its samples, so that `firstOf` can tell from the sent buffers which frames went
 * out and in which order.
 */
const frame = (first: number, length = 4) => new Int16Array(length).fill(first)
const firstOf = (sent: unknown[]) => sent.flatMap((one) => (one instanceof ArrayBuffer ? new Int16Array(one)[0] : []))

test('what is sent too early follows in order: messages before "start", and sound once the server is ready', () => {
  const { client, socket } = call()
  expect(socket.url).toMatch(/^ws:.*\/ws\/ai\/duplex$/)
  client.sendPcm(frame(1))
  client.end()
  socket.open()
  client.sendPcm(frame(2))
  socket.say('authenticated')
  // A repeated confirmation must not send a second "start".
  socket.say('authenticated')
  expect(socket.sent).toEqual([{ type: 'auth', token: 'key' }, { type: 'end' }, { type: 'start', voiceId: 'warm' }])
  socket.say('ready')
  const whole = frame(3, 8)
  // A view of two samples on a buffer of eight: only its 4 bytes may be sent, not the 16 of the
  // whole buffer.
  client.sendPcm(whole.subarray(2, 4))
  expect(firstOf(socket.sent)).toEqual([1, 2, 3])
  expect((socket.sent.at(-1) as ArrayBuffer).byteLength).toBe(4)
})

test('after a long wait, only the last 30 seconds of sound are sent', () => {
  const { client, socket } = call()
  // Each frame stands for one second. Of 40 frames the oldest 10 are dropped, so the first one
  // sent is number 11.
  for (let second = 1; second <= 40; second += 1) client.sendPcm(frame(second, 16_000))
  socket.answer()
  expect([firstOf(socket.sent).length, firstOf(socket.sent)[0]]).toEqual([30, 11])
})

test('the end is reported once, and not after the app itself has closed the call', () => {
  const { client, onEnded, socket } = call()
  socket.answer()
  socket.say('ended')
  socket.close()
  client.close()
  expect(onEnded).toHaveBeenCalledTimes(1)
  const other = call()
  other.client.close()
  other.socket.say('ended')
  expect(other.onEnded).not.toHaveBeenCalled()
})

test('malformed messages are ignored, and unclear values get safe defaults', () => {
  const { heard, socket } = call()
  socket.onmessage?.({ data: 'no message' })
  socket.say('assistant_done', { exitIntent: 'true' })
  socket.say('tool_result', { success: false, approvalId: 'a' })
  socket.say('error')
  // The text 'true' is not the boolean and counts as false, a failed tool result passes on no
  // approval, and an error without a message gets a general text.
  expect(heard).toEqual([false, undefined, '通话发生错误'])
})
