import { useChatCardStore } from '../cards/store'
import { useUiBlockStore } from '../messages/uiBlockStore'
import type { ChatMessage, ChatStreamEvent, ReplyMessage } from '../types'
import { putReply } from './replyList'
import { ReplyRun, type ReplyOptions } from './ReplyRun'
import { ReplyThrottle } from './ReplyThrottle'

let updates: (ReplyMessage | null)[]
let cards: ChatMessage[]
let stops: string[]
let throttle: ReplyThrottle

beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: false })
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  updates = []
  cards = []
  stops = []
  throttle = new ReplyThrottle()
  throttle.connect((reply) => updates.push(reply))
  useChatCardStore.getState().clear()
})
afterEach(() => vi.useRealTimers())

const text = (data: string): ChatStreamEvent => ({ type: 'content', data })
const saved: ChatStreamEvent = { type: 'user_message', data: { id: 'u1', timestamp: '10:00' } }
const done: ChatStreamEvent = {
  type: 'done',
  data: { id: 'r1', suggestedReplies: ['好', '', '长'.repeat(49), '再说说', '嗯'] },
}
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

type Step = ChatStreamEvent | number | Error

function start(steps: Step[], options: ReplyOptions = {}) {
  const server = {
    async *chatStream(_content: string, _session: string | undefined, { signal }: { signal: AbortSignal }) {
      for (const step of steps) {
        if (step instanceof Error) throw step
        if (typeof step === 'number') await pause(step)
        else yield step
        if (signal.aborted) throw new DOMException('', 'AbortError')
      }
    },
    stopChatStream: async (id: string) => void stops.push(id),
  }
  const effects = { onToolResult: () => undefined, onGrowthAward: () => undefined, onNotice: () => undefined }
  const callbacks = { onReplyUpdate: () => undefined, onCardCreated: (card: ChatMessage) => void cards.push(card) }
  const run = new ReplyRun(throttle, server, () => callbacks, effects)
  return { run, outcome: run.run('你好', 'chat', undefined, options) }
}

const last = () => updates[updates.length - 1]

test('twenty chunks within 50 ms cause one update, and the end of the reply causes another one at once', async () => {
  const { outcome } = start([saved, ...Array.from({ length: 20 }, () => text('字')), 60, done])
  await vi.advanceTimersByTimeAsync(49)
  expect(updates).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(updates.map((reply) => reply?.content.length)).toEqual([0, 20])
  await vi.advanceTimersByTimeAsync(10)
  expect(updates).toHaveLength(3)
  expect(last()).toMatchObject({ id: 'r1', isStreaming: false, suggestedReplies: ['好', '再说说'] })
  expect(await outcome).toEqual({ needsRecovery: false })
})

test('a hidden page is updated only when the reply is finished', async () => {
  throttle.setVisible(false)
  const { outcome } = start([saved, text('一'), 100, text('二'), 100, done])
  await vi.advanceTimersByTimeAsync(150)
  expect(updates).toHaveLength(0)
  await vi.advanceTimersByTimeAsync(100)
  await outcome
  expect(updates).toHaveLength(1)
  expect(last()).toMatchObject({ content: '一二', isStreaming: false })
})

test('stopping a reply sends one request and keeps the text received so far', async () => {
  const { run, outcome } = start([saved, text('一半'), 1000, text('另一半'), done])
  await vi.advanceTimersByTimeAsync(100)
  run.stop()
  run.stop()
  await vi.advanceTimersByTimeAsync(1000)
  expect(await outcome).toEqual({ needsRecovery: false })
  expect(stops).toHaveLength(1)
  expect(last()).toMatchObject({ content: '一半', error: true, isStreaming: false })
})

const lost = new TypeError('network error')
const heard = { needsRecovery: false }

test.each<[string, Step[], object, object | null]>([
  ['the connection breaks at once', [lost], { needsRecovery: true, turnId: expect.any(String) }, null],
  ['the connection breaks later', [saved, text('一半'), lost], heard, { content: '一半', error: true }],
  ['the stream ends too early', [saved, text('一半')], heard, { content: '一半', error: true, isStreaming: false }],
  [
    'the server refuses',
    [{ type: 'error', data: { message: '积分不足' } }],
    { needsRecovery: true },
    { error: true, refusal: '积分不足' },
  ],
])(
  'a question goes back to the composer only if the server has not confirmed it: %s',
  async (_, steps, known, reply) => {
    const { outcome } = start(steps)
    await vi.advanceTimersByTimeAsync(100)
    expect(await outcome).toEqual(known)
    if (reply) expect(last()).toMatchObject(reply)
    else expect(last()).toBeNull()
  },
)

test('a card is shown once, or stored if the text refers to it', async () => {
  const todos = { type: 'todo', anchorDate: '2026-03-12', todos: [{ id: 't1', title: '散步' }] }
  const { outcome } = start([
    { type: 'todo_created', data: todos },
    { type: 'todo_created', data: todos },
    { type: 'todo_created', data: { type: 'todo' } },
    { type: 'todo_created', data: { type: 'todo', todos: [null] } },
    { type: 'goal_created', data: { type: 'goal', id: 'g1', inline: true } },
    { type: 'constructor', data: {} },
    done,
  ])
  await outcome
  expect(last()).toMatchObject({ id: 'r1', isStreaming: false })
  expect(cards.map(({ card }) => card?.type)).toEqual(['todo'])
  expect(Object.keys(useChatCardStore.getState().cards)).toEqual(['goal:g1'])
})

test('a reply with thinking, an image and a UI block', async () => {
  const { outcome } = start([
    { type: 'thinking_start', data: { tools: ['search'] } },
    { type: 'thinking_content', data: '想想\n⏳ 正在查，请稍候…' },
    { type: 'thinking_content', data: '\n⏳ 还在查，请稍候…\n' },
    { type: 'image_creating', data: { size: '1024x1024' } },
    text('好了 ![画](a.png)'),
    { type: 'ui_start', data: { id: 'b1' } },
    { type: 'ui_patch', data: { id: 'b1', lines: ['{}'] } },
    { type: 'ui_done', data: { id: 'b1', spec: { root: 'r', elements: {} } } },
    done,
  ])
  await outcome
  expect(last()).toMatchObject({
    thinking: { content: '想想\n⏳ 还在查，请稍候…', isStreaming: false, isComplete: true },
    pendingImage: undefined,
  })
  expect(useUiBlockStore.getState().blocks.b1).toMatchObject({ status: 'done', lines: ['{}'] })
})

test.each<[string, Step]>([
  ['the connection breaks', lost],
  ['the reply ends without it', done],
])('a UI block does not stay in its loading state when %s', async (_, end) => {
  const { outcome } = start([saved, { type: 'ui_start', data: { id: 'b2' } }, text('[[ui:b2]]'), end])
  await outcome
  await vi.advanceTimersByTimeAsync(0)
  expect(useUiBlockStore.getState().blocks.b2?.status).toBe('error')
})

test('a reply is shown only once, even if the history has already brought it', () => {
  const reply = {
    id: 'bot-temp-1',
    streamId: 'bot-temp-1',
    role: 'assistant',
    type: 'bot',
    content: '好',
  } as ReplyMessage
  const fromHistory = { id: 'r1', role: 'assistant', type: 'text', content: '好' } as ChatMessage
  const finished = { ...reply, id: 'r1' }
  expect(putReply([reply, fromHistory], finished)).toEqual([finished])
  expect(putReply([reply], finished)).toEqual([finished])
  expect(putReply([], finished)).toEqual([finished])
})

test.each([
  ['a question that is sent again keeps its turn id', {}, 't1'],
  ['a reply that is requested again loses it', { skipUserMessage: true }, undefined],
])('if the stream is interrupted, %s', async (_, options, turnId) => {
  const { outcome } = start([saved, text('一半')], { turnId: 't1', ...options })
  await vi.advanceTimersByTimeAsync(100)
  await outcome
  expect(last()?.turnId).toBe(turnId)
})

test('an interrupted reply has the time of its question from the server, even if the device has another time', async () => {
  const timestamp = '2020-01-01T10:00:00.000Z'
  const { outcome } = start([{ type: 'user_message', data: { id: 'u1', timestamp } }, text('一半')])
  await vi.advanceTimersByTimeAsync(100)
  await outcome
  expect(last()).toMatchObject({ error: true, createdAt: timestamp })
})
