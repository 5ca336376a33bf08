import type { WSContext } from 'hono/ws'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { NO_RECOGNITION } from '../services/Recognition.ts'
import { endOtherSessions } from '../session.ts'
import { createTestServer } from '../testServer.ts'
import { callSocket } from './callSocket.ts'
import { Speaker } from './Speaker.ts'

const server = createTestServer()
const { world } = server
afterEach(() => (world.pace = 0))

/** The samples of a microphone: `voice` milliseconds of a voice, then `quiet` milliseconds of silence. */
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
  const socket = callSocket(world)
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

test('a call without a valid session is refused', async () => {
  const { tell, types, close } = await call('nobody')
  await tell(sound(1000, 1000))
  expect([types(), close.mock.calls.length > 0]).toEqual([['error'], true])
})

test('a call ends when the session that started it ends', async () => {
  const { token, user } = await server.signIn()
  const { tell, types, close } = await call(token)
  endOtherSessions(world, user.id, 'another')
  await tell(sound(1000, 1000))
  expect([types().includes('user_start'), close.mock.calls.length]).toEqual([false, 1])
})

test('a muted call sends a ping at least once a minute, because many proxies close silent connections', () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const ping = vi.fn()
  const { onOpen, onClose } = callSocket(world)
  onOpen!({} as Event, { raw: { ping } } as unknown as WSContext)
  vi.advanceTimersByTime(59_000)
  onClose!({} as CloseEvent, {} as WSContext)
  const beats = ping.mock.calls.length
  vi.advanceTimersByTime(59_000)
  vi.useRealTimers()
  expect(beats).toBeGreaterThan(0)
  expect(ping).toHaveBeenCalledTimes(beats)
})

const textOf = (said: Said[]) => said.flatMap(({ type, text }) => (type === 'assistant_text' ? [text] : [])).join('')

test('a click is not taken for speech; a sentence ends with a pause and is answered aloud', async () => {
  const { token } = await server.signIn()
  await hear(token, '你好')
  const { said, tell, types, of, frames } = await call(token)
  await vi.waitFor(() => expect(types().at(-1)).toBe('assistant_done'))
  const greeting = said.splice(0)
  expect(textOf(greeting)).toContain('我在')
  await tell(sound(100, 800))
  expect(said).toEqual([])
  await tell(sound(600, 700))
  await vi.waitFor(() => expect(of('assistant_done')).toMatchObject({ exitIntent: false }))
  expect(said.slice(0, 3)).toEqual([
    { type: 'user_start' },
    { type: 'user_asr_done', text: '你好' },
    { type: 'assistant_start' },
  ])
  expect(frames()).toBe((textOf(greeting) + textOf(said)).length * 2)
})

test.each([
  ['提醒我今天买花。', { success: true, card: { type: 'todo', todos: [{ title: '买花' }] } }, false],
  ['换成绿色的主题吧。', { success: true, name: 'apply_app_theme' }, false],
  ['每周日晚上八点提醒我整理随记。', { success: true, approvalId: expect.any(String) }, false],
  ['专注二十五分钟。', { success: true, data: { action: 'start', minutes: 25 } }, false],
  ['先这样，再见。', undefined, true],
  ['我不想活了，再见。', undefined, false],
])('%s', async (text, result, exitIntent) => {
  const { token } = await server.signIn('13800000001')
  await hear(token, text)
  const { said, tell, of } = await call(token)
  await tell(sound(600, 700))
  await vi.waitFor(() => expect(of('assistant_done')).toMatchObject({ exitIntent }))
  if (result) expect(said.filter(({ type }) => type === 'tool_result').at(-1)).toMatchObject(result)
  else expect(of('tool_result')).toBeUndefined()
})

test('a sentence in a call can refer to an earlier one', async () => {
  const { token, user } = await server.signIn('13800000003')
  const { tell, said, of } = await call(token)
  for (const text of ['明天下午三点提醒我取快递', '改到四点']) {
    await hear(token, text)
    said.splice(0)
    await tell(sound(600, 700))
    await vi.waitFor(() => expect(of('assistant_done')).toBeDefined())
  }
  expect(server.records('todos', user.id)).toMatchObject([{ title: '取快递', time: '16:00' }])
  expect(server.records('messages', user.id)).toEqual([])
})

test('without speech recognition no words are invented, and the user is asked to type', async () => {
  const ears = world.transcribe
  world.transcribe = NO_RECOGNITION.transcribe
  const { token } = await server.signIn('13800000004')
  const { tell, said, types } = await call(token)
  said.splice(0)
  await tell(sound(600, 700))
  await vi.waitFor(() => expect(types().at(-1)).toBe('assistant_done'))
  world.transcribe = ears
  expect(types()).not.toContain('user_asr_done')
  expect(textOf(said)).toContain('在聊天里打字')
})

test('speech that continues after a short pause is transcribed as a whole, in one request at a time, and two minutes at most', async () => {
  const ears = world.transcribe
  const lengths: number[] = []
  const answers: ((text: string) => void)[] = []
  world.transcribe = async ({ seconds }) => {
    lengths.push(seconds)
    return { text: await new Promise<string>((resolve) => answers.push(resolve)), segments: [] }
  }
  const { token } = await server.signIn('13800000005')
  const { tell, said } = await call(token)
  await tell(sound(600, 700))
  await tell(sound(600, 700))
  const answer = async (text: string) => {
    await vi.waitFor(() => expect(answers).toHaveLength(1))
    answers.pop()!(text)
  }
  await answer('明天')
  await answer('明天几点起床')
  await vi.waitFor(() => expect(said).toContainEqual({ type: 'user_asr_done', text: '明天几点起床' }))
  for (let minute = 0; minute < 4; minute++) await tell(sound(60_000))
  await answer('')
  await vi.waitFor(() => expect(lengths).toEqual([2, 3, 60, 120]))
  world.transcribe = ears
  expect(said).not.toContainEqual({ type: 'user_asr_done', text: '明天' })
})

test('when the user interrupts, the voice stops and does not report that it has finished', async () => {
  world.pace = 0.1
  const { token } = await server.signIn('13800000002')
  const { tell, of, types, frames } = await call(token)
  await vi.waitFor(() => expect(of('assistant_text')).toBeDefined())
  await tell(sound(300))
  const heard = frames()
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect([types().includes('assistant_done'), frames()]).toEqual([false, heard])
  await tell({ type: 'end' })
  expect(types()).toContain('ended')
})

test('a cough stops the voice but not the action, and the last request is carried out after the call', async () => {
  const ears = world.transcribe
  const words = ['明天取快递', '', '后天洗衣服']
  world.transcribe = () => Promise.resolve({ text: words.shift()!, segments: [] })
  let go = () => {}
  const begun = new Promise<void>((resolve) => (go = resolve))
  const answer = vi.fn(async (writer: ReplyWriter) => {
    if (writer.turn.text === '明天取快递') await begun
    await writer.say(`好，${writer.turn.text}。`)
  })
  world.model = { answer, write: vi.fn() }
  const { token } = await server.signIn('13800000006')
  const { tell, said, types } = await call(token)
  await tell(sound(600, 700))
  await vi.waitFor(() => expect(answer).toHaveBeenCalled())
  await tell(sound(200, 700))
  go()
  await vi.waitFor(() => expect(textOf(said)).toContain('好，明天取快递。'))
  await tell(sound(600))
  await tell({ type: 'end' })
  world.model = undefined
  world.transcribe = ears
  expect(types().slice(-2)).toEqual(['user_asr_done', 'ended'])
  expect(answer).toHaveBeenCalledTimes(2)
})

test('a list is spoken entry by entry without its numbers, and an emoji is not spoken', async () => {
  const asked: string[] = []
  const voice = async (words: string) => {
    asked.push(words)
    return new Uint8Array()
  }
  const { signal } = new AbortController()
  const speaker = new Speaker({ pace: 0, signal, voice, onWords() {}, onSound() {} })
  for (const piece of ['明天有两件事：\n1. 洗', '衣服\n2. 买菜\n', '😀']) speaker.add(piece)
  await speaker.end()
  expect(asked).toEqual(['明天有两件事：', '洗衣服', '买菜'])
})

test('after an interruption the speaker knows the text that was not played', async () => {
  const cough = new AbortController()
  const voice = async () => new Uint8Array(1)
  const onWords = () => cough.abort()
  const speaker = new Speaker({ pace: 0, signal: cough.signal, voice, onWords, onSound() {} })
  speaker.add('先洗衣服。再买菜。然后休息。')
  await expect(speaker.end()).rejects.toThrow()
  expect(speaker.rest()).toBe('先洗衣服。再买菜。然后休息。')
})

test('a model writes the summary of a call, unless the user was in danger', async () => {
  const write = vi.fn(() => Promise.resolve('取快递改到了明天四点。'))
  const server = createTestServer({ write, answer: vi.fn() })
  const { token, user } = await server.signIn()
  const headers = { Authorization: `Bearer ${token}` }
  const keep = (content: string) => {
    const body = JSON.stringify({ durationSec: 9, transcript: [{ role: 'user', content }] })
    return server.fetch('/api/ai/call/records', { method: 'POST', headers, body })
  }
  await keep('取快递改到明天四点')
  await keep('我不想活了')
  const summaries = () => server.records('callRecords', user.id).map(({ summary }) => summary)
  await vi.waitFor(() => expect(summaries()).toEqual(['取快递改到了明天四点。', '你提到了：\n\n- 我不想活了']))
  expect(write).toHaveBeenCalledTimes(1)
})
