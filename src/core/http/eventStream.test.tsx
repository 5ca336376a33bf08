import { apiClient } from './apiClient'
import { createStreamGenerator, streamEventSource, type StreamEvent } from './eventStream'
import { setGlobalErrorHandler } from './httpCore'

/** A response whose body arrives in exactly these chunks. */
const stream = (...pieces: (string | Uint8Array)[]) =>
  new Response(
    new ReadableStream({
      start(controller) {
        const encoder = new TextEncoder()
        pieces.forEach((piece) => controller.enqueue(typeof piece === 'string' ? encoder.encode(piece) : piece))
        controller.close()
      },
    }),
  )
const answerWith = (answer: Response) => vi.stubGlobal('fetch', async () => answer)

async function readAll(events = createStreamGenerator('/s', new URLSearchParams())) {
  const all: StreamEvent[] = []
  for await (const event of events) all.push(event)
  return all
}

test('events are complete, however the network splits them', async () => {
  const character = new TextEncoder().encode('汐')
  answerWith(
    stream(
      'event: ai_failed\r\n',
      'data: 坏了\r\n\r\ndata: ok\nid: 7\n: comment\n',
      'data: {"type":"content","da',
      'ta":"',
      character.slice(0, 1),
      character.slice(1),
      '"}\ndata:\ndata: {"type":"cut"',
    ),
  )
  expect(await readAll()).toEqual([
    { type: 'ai_failed', data: { message: '坏了' } },
    { type: 'error', data: { message: 'ok' } },
    { type: 'content', data: '汐' },
  ])
})

test.each([
  [new Response('{"message":"请登录"}', { status: 401 }), '请登录', 'Stream error: 401 请登录'],
  [new Response('{"error":{"message":"不是成员"}}', { status: 403 }), '不是成员', 'Stream error: 403 不是成员'],
  [new Response('', { status: 500 }), 'Stream error: 500', 'Stream error: 500'],
  [new Response('Bad Gateway', { status: 502 }), 'Bad Gateway', 'Stream error: 502 Bad Gateway'],
  [new Response(null), 'No response body', 'No response body'],
])('error response %#: %s', async (answer, pulled, told) => {
  answerWith(answer.clone())
  await expect(readAll()).rejects.toThrow(new Error(pulled))
  answerWith(answer)
  await expect(streamEventSource('/s', () => undefined)).rejects.toThrow(new Error(told))
})

test('after an abort no more events are delivered, even if they had already arrived', async () => {
  answerWith(stream('data: {"type":"one"}\ndata: {"type":"two"}\n'))
  const controller = new AbortController()
  const heard = vi.fn(() => controller.abort())
  await expect(streamEventSource('/s', heard, controller.signal)).rejects.toMatchObject({ name: 'AbortError' })
  expect(heard).toHaveBeenCalledTimes(1)
})

test('an event on which the listener fails is delivered once more unparsed, and the stream continues', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  answerWith(stream('event: note\ndata: {"type":"broken"}\n\ndata: {"type":"good"}\n'))
  const heard: StreamEvent[] = []
  await streamEventSource('/s', (event) => {
    if (event.type === 'broken') throw new Error('坏了')
    heard.push(event)
  })
  expect(heard).toEqual([{ type: 'note', data: { message: '{"type":"broken"}' } }, { type: 'good' }])
})

test('a stream also reports that the session has ended', async () => {
  const notice = vi.fn()
  setGlobalErrorHandler(notice)
  apiClient.setToken('t')
  answerWith(new Response('{"message":"请登录","code":"TOKEN_REVOKED"}', { status: 401 }))
  await expect(readAll()).rejects.toThrow('请登录')
  expect(notice).toHaveBeenCalledWith(expect.objectContaining({ status: 401, code: 'TOKEN_REVOKED' }))
  setGlobalErrorHandler(null)
})
