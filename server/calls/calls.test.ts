import type { WSContext } from 'hono/ws'
import { endOtherSessions } from '../session.ts'
import { createTestServer } from '../testServer.ts'
import { voiceCall } from '../voiceCall.ts'

const server = createTestServer()
const { world } = server
afterEach(() => (world.pace = 0))

/** Samples of a microphone: milliseconds of a voice, then of quiet. */
function sound(voice: number, quiet = 0) {
  const samples = new Int16Array((voice + quiet) * 16)
  return samples.map((_, at) => (at < voice * 16 ? 8000 * Math.sin(at / 8) : 0)).buffer
}

type Said = { type: string; [field: string]: unknown }

async function call(token?: string) {
  const said: Said[] = []
  let frames = 0
  const send = (data: unknown) => (typeof data === 'string' ? said.push(JSON.parse(data) as Said) : (frames += 1))
  const close = vi.fn()
  const ws = { send, close } as unknown as WSContext
  const socket = voiceCall(world)
  const tell = async (data: object): Promise<void> =>
    socket.onMessage!({ data: data instanceof ArrayBuffer ? data : JSON.stringify(data) } as MessageEvent, ws)
  await tell({ type: 'auth', token })
  await tell({ type: 'start' })
  const types = () => said.map(({ type }) => type)
  return { said, tell, close, types, frames: () => frames, of: (type: string) => said.find((one) => one.type === type) }
}

const hear = (token: string, text: string) =>
  server.fetch('/api/_test/hear', {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify({ text }),
  })

test('a stranger is not listened to', async () => {
  const { tell, types, close } = await call('nobody')
  await tell(sound(1000, 1000))
  expect([types(), close.mock.calls.length > 0]).toEqual([['error'], true])
})

test('a call ends with the session that began it', async () => {
  const { token, user } = await server.signIn()
  const { tell, types, close } = await call(token)
  endOtherSessions(world, user.id, 'another')
  await tell(sound(1000, 1000))
  expect([types(), close.mock.calls.length]).toEqual([['authenticated', 'ready'], 1])
})

test('a muted call is never silent for a minute: many proxies would end it', () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const ping = vi.fn()
  const { onOpen, onClose } = voiceCall(world)
  onOpen!({} as Event, { raw: { ping } } as unknown as WSContext)
  vi.advanceTimersByTime(59_000)
  onClose!({} as CloseEvent, {} as WSContext)
  const beats = ping.mock.calls.length
  vi.advanceTimersByTime(59_000)
  vi.useRealTimers()
  expect(beats).toBeGreaterThan(0)
  expect(ping).toHaveBeenCalledTimes(beats)
})

test('a click is no speech; a sentence grows, ends with the quiet, and is answered aloud', async () => {
  const { token } = await server.signIn()
  await hear(token, '你好')
  const { said, tell, types, of, frames } = await call(token)
  await tell(sound(100, 800))
  expect(types()).toEqual(['authenticated', 'ready'])
  await tell(sound(600))
  expect(said.slice(2)).toEqual([{ type: 'user_start' }, { type: 'user_asr', text: '你好' }])
  await tell(sound(0, 700))
  await vi.waitFor(() => expect(of('assistant_done')).toMatchObject({ exitIntent: false }))
  const answer = said.flatMap(({ type, text }) => (type === 'assistant_text' ? [text] : []))
  expect(frames()).toBe(answer.length * 2)
})

test.each([
  ['帮我记一下，今天买花。', { success: true, card: { type: 'todo', todos: [{ title: '买花' }] } }, false],
  ['换一个绿色的主题吧。', { success: true, name: 'apply_app_theme' }, false],
  ['以后每周日整理随记。', { success: true, approvalId: expect.any(String) }, false],
  ['明天会下雨吗', { success: false, error: expect.any(String) }, false],
  ['先这样，再见。', undefined, true],
])('%s', async (text, result, exitIntent) => {
  const { token, user } = await server.signIn('13800000001')
  await hear(token, text)
  const { tell, of } = await call(token)
  await tell(sound(600, 700))
  await vi.waitFor(() => expect(of('assistant_done')).toMatchObject({ exitIntent }))
  if (result) expect(of('tool_result')).toMatchObject(result)
  else expect(of('tool_result')).toBeUndefined()
  if (text.includes('每周'))
    expect(server.records('proposals', user.id)).toMatchObject([{ jobId: expect.stringMatching(/^assistant:voice:/) }])
})

test('talked over, it falls silent and does not say that it was done', async () => {
  world.pace = 0.1
  const { token } = await server.signIn('13800000002')
  await hear(token, '先这样，再见。')
  const { tell, of, types, frames } = await call(token)
  await tell(sound(600, 700))
  await vi.waitFor(() => expect(of('assistant_text')).toBeDefined())
  await tell(sound(300))
  const heard = frames()
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect([types().includes('assistant_done'), frames()]).toEqual([false, heard])
  await tell({ type: 'end' })
  expect(types().at(-1)).toBe('ended')
})
