/**
 * Opens a stream of server-sent events with JSON data. When the client has disconnected, `onDisconnect` is called, and
 * later events are dropped. A client that leaves more than `maxUnread` bytes unread counts as disconnected.
 */
export function openEventStream(onDisconnect: () => void = () => {}, maxUnread = Infinity) {
  const encoder = new TextEncoder()
  let controller: ReadableStreamDefaultController<Uint8Array> | undefined
  const write = (text: string): void => {
    if (controller && controller.desiredSize! < -maxUnread) {
      loseConnection()
      onDisconnect()
    }
    controller?.enqueue(encoder.encode(text))
  }
  const end = (how: (open: ReadableStreamDefaultController<Uint8Array>) => void) => {
    clearInterval(heartbeat)
    if (controller) how(controller)
    controller = undefined
  }
  const loseConnection = () => end((open) => open.error(lostConnection()))
  const source: UnderlyingDefaultSource<Uint8Array> = {
    start: (opened) => void (controller = opened),
    cancel() {
      end(() => {})
      onDisconnect()
    },
  }
  const body = new ReadableStream(source, new ByteLengthQueuingStrategy({ highWaterMark: 1 }))
  const heartbeat = setInterval(() => write(': ping\n\n'), 15_000)
  heartbeat.unref()
  return {
    send: (event: { type: string; data?: unknown }) => write(`data: ${JSON.stringify(event)}\n\n`),
    loseConnection,
    close: () => end((open) => open.close()),
    response: new Response(body, {
      headers: {
        'Content-Type': 'text/event-stream; charset=utf-8',
        'Cache-Control': 'no-cache, no-transform',
        'X-Accel-Buffering': 'no',
      },
    }),
  }
}

/** With this code, the web server logs the lost connection as an aborted request, not as an error. */
const lostConnection = () => Object.assign(new TypeError('network error'), { code: 'ERR_STREAM_PREMATURE_CLOSE' })
