/** A fake WebSocket, with which a test plays the server. Use it with `vi.stubGlobal('WebSocket', FakeSocket)`. */
export class FakeSocket {
  static readonly CONNECTING = 0
  static readonly OPEN = 1
  static last: FakeSocket
  readyState = 0
  onopen?: () => void
  onclose?: () => void
  onmessage?: (event: { data: unknown }) => void
  readonly sent: unknown[] = []

  constructor(readonly url: string) {
    FakeSocket.last = this
  }

  send = (data: string | ArrayBuffer) => this.sent.push(typeof data === 'string' ? JSON.parse(data) : data)

  open(): void {
    this.readyState = 1
    this.onopen?.()
  }

  say = (type: string, fields?: object): void => this.onmessage?.({ data: JSON.stringify({ type, ...fields }) })

  /** Opens the connection and says that the server is ready. */
  answer(): void {
    this.open()
    this.say('authenticated')
    this.say('ready')
  }

  close(): void {
    this.readyState = 3
    this.onclose?.()
  }
}
