import { GroupStreams } from './groupStreams'

const begin = Date.parse('2026-03-12T12:00:00Z')
const started: number[] = []
let answer: (signal: AbortSignal) => Response

beforeEach(() => {
  vi.useFakeTimers({ now: begin, shouldAdvanceTime: false })
  started.length = 0
  vi.stubGlobal('fetch', async (_: string, { signal }: RequestInit) => {
    started.push((Date.now() - begin) / 1000)
    return answer(signal!)
  })
})
afterEach(() => vi.useRealTimers())

const refuse = (status: number) => () => new Response('', { status })
const handlers = () => ({ onEvent: vi.fn(), onOpen: vi.fn(), onClose: vi.fn(), onError: vi.fn() })
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test('a failed stream reconnects after growing pauses, and never after a refused login', async () => {
  answer = refuse(500)
  const told = handlers()
  const stop = GroupStreams.subscribe('g', told)
  await pass(95)
  expect(started).toEqual([0, 1, 3, 7, 15, 31, 61, 91])
  answer = refuse(401)
  await pass(120)
  expect(started).toHaveLength(9)
  expect(told.onError).toHaveBeenCalledTimes(9)
  stop()
})

test('a stream that was open reconnects within a second, and reports that events may have been missed', async () => {
  answer = () => new Response('data: {"type":"ping"}\n')
  const told = handlers()
  const stop = GroupStreams.subscribe('g', told)
  await pass(2.5)
  expect(started).toEqual([0, 1, 2])
  expect(told.onOpen.mock.calls).toEqual([[false], [true], [true]])
  stop()
  await pass(60)
  expect(started).toHaveLength(3)
})

test('no request is sent for an invalid group id', async () => {
  const told = handlers()
  GroupStreams.subscribe('..', told)
  GroupStreams.streamAgentReply('', '在吗', told)
  await pass(60)
  expect(started).toEqual([])
  expect(told.onError).toHaveBeenCalledTimes(2)
})

test('after a question was cancelled, no handler is called any more', async () => {
  answer = (signal) =>
    new Response(
      new ReadableStream({
        start(controller) {
          controller.enqueue(new TextEncoder().encode('data: {"type":"ai_delta"}\ndata: {"type":"ai_delta"}\n'))
          signal.addEventListener('abort', () => controller.error(signal.reason))
        },
      }),
    )
  const told = handlers()
  const cancel = GroupStreams.streamAgentReply('g', '在吗', {
    ...told,
    onEvent: told.onEvent.mockImplementation(() => cancel()),
  })
  await pass(5)
  expect(told.onEvent).toHaveBeenCalledTimes(1)
  expect(told.onError).not.toHaveBeenCalled()
  expect(told.onClose).not.toHaveBeenCalled()
})
