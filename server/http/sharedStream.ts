/**
 * An event stream that several requests can read. A browser whose connection broke before the response repeats the
 * request by itself. It then gets all events from the beginning.
 */
import { openEventStream } from './eventStream.ts'

type Event = Parameters<ReturnType<typeof openEventStream>['send']>[0]

export class SharedStream {
  isOver = false
  private readonly sent: Event[] = []
  private readonly listeners = new Set<ReturnType<typeof openEventStream>>()

  get hasListeners(): boolean {
    return this.listeners.size > 0
  }

  readonly send = (event: Event) => {
    this.sent.push(event)
    this.listeners.forEach((listener) => listener.send(event))
  }

  readonly loseConnection = () => {
    this.listeners.forEach((listener) => listener.loseConnection())
    this.listeners.clear()
  }

  close() {
    this.isOver = true
    this.listeners.forEach((listener) => listener.close())
    this.listeners.clear()
  }

  join(): Response {
    const listener = openEventStream(() => this.listeners.delete(listener))
    this.sent.forEach((event) => listener.send(event))
    if (this.isOver) listener.close()
    else this.listeners.add(listener)
    return listener.response
  }
}
