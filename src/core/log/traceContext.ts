import { generateUuid } from '../storage/generateUuid'

export interface TraceFields {
  traceId: string | null
  sessionId: string | null
  userId: string | null
}

export const generateSessionId = (): string => generateUuid()

/** An id of 32 lower-case hexadecimal digits. */
export const generateTraceId = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')

/** The ids that connect log entries on the server with this run of the app and its latest request. */
class TraceContext {
  private fields: TraceFields = { traceId: null, sessionId: null, userId: null }

  constructor() {
    this.initSession()
  }

  initSession(): void {
    this.setContext({ sessionId: generateSessionId(), traceId: null })
  }

  /** Creates the id of a new request, which is sent in its headers. */
  startRequest(): string {
    const traceId = generateTraceId()
    this.setContext({ traceId })
    return traceId
  }

  setContext(fields: Partial<TraceFields>): void {
    this.fields = { ...this.fields, ...fields }
  }

  setUserId(userId: string | null): void {
    this.setContext({ userId })
  }

  getContext = (): TraceFields => this.fields
  getTraceId = (): string | null => this.fields.traceId
  getSessionId = (): string | null => this.fields.sessionId
  getUserId = (): string | null => this.fields.userId
}

export const traceContext = new TraceContext()
