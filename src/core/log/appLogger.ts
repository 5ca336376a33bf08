import { getApiBaseUrl } from '../platform/apiHost'
import { installErrorCapture } from './errorCapture'
import { maskValue } from './maskSecrets'
import { failureText, isTransientNetworkError } from './networkFailures'
import { traceContext, type TraceFields } from './traceContext'

export type LogLevel = 'debug' | 'log' | 'warn' | 'error'
export type LogCategory = 'system' | 'error' | 'request' | 'response' | 'business' | 'performance'
export type LogMetadata = Record<string, unknown>

export interface LogEntry extends Partial<TraceFields> {
  level: LogLevel
  category: LogCategory
  message: string
  timestamp: string
  metadata?: LogMetadata
}

/** The largest batch. Browsers refuse a `keepalive` request whose body is larger than 64 KiB. */
const MAX_BATCH_BYTES = 60_000
const SHORTENED_TEXT = 1000
/** If more entries are waiting, because the server can't be reached, the oldest are dropped. */
const MAX_HELD_ENTRIES = 1000

const byteLength = (text: string): number => new TextEncoder().encode(text).length

/**
 * Masks secrets in each value, before the entry is converted to JSON. In the finished JSON, the mask could replace the
 * backslash before a quote, and the JSON would be invalid.
 */
const writeEntry = (entry: LogEntry, longestText = Infinity): string =>
  JSON.stringify(entry, (key, value: unknown) => {
    const safe = maskValue(key, value)
    return typeof safe === 'string' ? safe.slice(0, longestText) : safe
  })

/**
 * Serializes an entry when it is created. If an entry couldn't be serialized or were too large to be sent, all later
 * entries would wait behind it forever. So long texts are cut, and if that isn't enough, the metadata are dropped.
 */
function serializeEntry(entry: LogEntry): string {
  try {
    for (const longestText of [Infinity, SHORTENED_TEXT]) {
      const line = writeEntry(entry, longestText)
      if (byteLength(line) <= MAX_BATCH_BYTES) return line
    }
  } catch {
    // The metadata have a circular reference or a getter that throws, so they are dropped.
  }
  return writeEntry({ ...entry, metadata: { dropped: true } }, SHORTENED_TEXT)
}

/** The app's only logger. The console gets warnings and errors, and the server gets all entries in batches. */
class AppLogger {
  enableConsoleLog = true
  maxBufferSize = 50
  flushInterval = 10_000
  reportEndpoint = `${getApiBaseUrl()}/logs/report`
  slsWebTrackingUrl: string | undefined = import.meta.env.VITE_LOG_COLLECTOR_URL
  private logBuffer: string[] = []
  private appVersion: string | null = null
  private flushTimer: ReturnType<typeof setInterval> | undefined
  private hasStarted = false

  /** Starts to send entries regularly and to log uncaught errors. Before that, only a full buffer is sent. */
  start(): void {
    this.flushTimer ??= setInterval(() => void this.flush(), this.flushInterval)
    if (this.hasStarted) return
    this.hasStarted = true
    void this.readAppVersion()
    installErrorCapture(this)
  }

  async destroy(): Promise<void> {
    clearInterval(this.flushTimer)
    this.flushTimer = undefined
    await this.flush()
  }

  debug = (message: string, metadata?: LogMetadata): void => this.log('debug', 'system', message, metadata)
  info = (message: string, metadata?: LogMetadata): void => this.log('log', 'system', message, metadata)
  warn = (message: string, metadata?: LogMetadata): void => this.log('warn', 'system', message, metadata)
  error = (message: string, metadata?: LogMetadata): void => this.log('error', 'error', message, metadata)
  business = (message: string, metadata?: LogMetadata): void => this.log('log', 'business', message, metadata)

  /** Logs a warning, or only a debug entry if a bad connection has caused the error. */
  warnUnlessTransient(message: string, failure: unknown, metadata?: LogMetadata): void {
    const details = { ...metadata, error: failureText(failure) }
    if (isTransientNetworkError(failure)) this.debug(`${message}（网络类，忽略）`, details)
    else this.warn(message, details)
  }

  request(method: string, url: string, metadata?: LogMetadata): void {
    this.log('log', 'request', `${method} ${url}`, { method, url, ...metadata })
  }

  response(method: string, url: string, answer: { status: number; duration: number; metadata?: LogMetadata }): void {
    const { status, duration, metadata } = answer
    this.log('log', 'response', `${method} ${url} ${status} ${duration}ms`, {
      method,
      url,
      status,
      duration,
      ...metadata,
    })
  }

  performance(operation: string, duration: number, metadata?: LogMetadata): void {
    this.log('log', 'performance', `${operation} took ${duration}ms`, { operation, duration, ...metadata })
  }

  log(level: LogLevel, category: LogCategory, message: string, metadata?: LogMetadata): void {
    const entry: LogEntry = {
      level,
      category,
      message,
      timestamp: new Date().toISOString(),
      ...(metadata && { metadata }),
      ...traceContext.getContext(),
    }
    const line = serializeEntry(entry)
    if (this.enableConsoleLog && (level === 'warn' || level === 'error')) this.echo(JSON.parse(line) as LogEntry)
    this.logBuffer.push(line)
    if (this.logBuffer.length >= this.maxBufferSize) void this.flush()
  }

  /** Sends the collected entries in batches. Entries that get no response are kept and sent first by the next call. */
  async flush(): Promise<void> {
    const lines = this.logBuffer
    this.logBuffer = []
    let sent = 0
    try {
      for (const batch of splitBatches(lines)) {
        await this.send(batch)
        sent += batch.length
      }
    } catch {
      this.logBuffer = [...lines.slice(sent), ...this.logBuffer].slice(-MAX_HELD_ENTRIES)
    }
  }

  private async send(batch: string[]): Promise<void> {
    const { traceId, sessionId } = traceContext.getContext()
    const token = storedToken()
    const version = this.appVersion ? `,"appVersion":${JSON.stringify(this.appVersion)}` : ''
    await fetch(this.reportEndpoint, {
      method: 'POST',
      keepalive: true,
      headers: {
        'Content-Type': 'application/json',
        ...(traceId && { 'X-Trace-Id': traceId }),
        ...(sessionId && { 'X-Session-Id': sessionId }),
        ...(token && { Authorization: `Bearer ${token}` }),
      },
      body: `{"logs":[${batch.join(',')}]${version}}`,
    })
    if (this.slsWebTrackingUrl) {
      fetch(this.slsWebTrackingUrl, {
        method: 'POST',
        keepalive: true,
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(batch.map(toWebTrackingRow)),
      }).catch(() => undefined)
    }
  }

  /** Prints an entry with masked secrets, because others may read the console of a phone. */
  private echo({ timestamp, level, traceId, message, metadata }: LogEntry): void {
    const trace = traceId ? ` [${traceId.slice(0, 8)}]` : ''
    console[level === 'error' ? 'error' : 'warn'](
      `[${timestamp}] [${level.toUpperCase()}]${trace} ${message}`,
      metadata ?? '',
    )
  }

  private async readAppVersion(): Promise<void> {
    try {
      const answer = await fetch(`${import.meta.env.BASE_URL.replace(/\/$/, '')}/version.json`, { cache: 'no-store' })
      const { version } = (await answer.json()) as { version?: unknown }
      if (answer.ok && typeof version === 'string' && version) this.appVersion = version
    } catch {
      // If the version can't be read, batches are sent without it.
    }
  }
}

function* splitBatches(lines: string[]): Generator<string[]> {
  let batch: string[] = []
  let size = 0
  for (const line of lines) {
    const bytes = byteLength(line) + 1
    if (batch.length && size + bytes > MAX_BATCH_BYTES) {
      yield batch
      batch = []
      size = 0
    }
    batch.push(line)
    size += bytes
  }
  if (batch.length) yield batch
}

function toWebTrackingRow(line: string): Record<string, string> {
  const { level, category, message, timestamp, traceId, sessionId, userId, metadata } = JSON.parse(line) as LogEntry
  return {
    level,
    category,
    message,
    timestamp,
    traceId: traceId ?? '',
    sessionId: sessionId ?? '',
    userId: userId ?? '',
    metadata: metadata ? JSON.stringify(metadata) : '',
  }
}

function storedToken(): string | null {
  try {
    return localStorage.getItem('token')
  } catch {
    return null
  }
}

export const appLogger = new AppLogger()
