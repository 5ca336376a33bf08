import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { resolve } from 'node:path'
import { WebSocket, type RawData } from 'ws'
import { findBrowser } from '../tools/browser'

interface Answer {
  id?: number
  result?: Record<string, unknown>
  error?: { message: string }
}

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** Microseconds of the thread's own time. */
  tdur?: number
  args?: { name?: string }
}

interface TraceReport {
  method?: string
  params: { value: TraceEvent[] }
}

/** How many times slower than this machine a phone's processor is. */
export const SLOWNESS = 4

/**
 * The app on a phone, in a browser that nobody looks into: Playwright watches each request, and that alone triples what
 * a large answer costs the page. Here a session only slows the processor, scrolls and asks.
 */
export class PlainPage {
  private lastId = 0
  private sessionId: string | undefined
  private readonly waiting = new Map<number, (answer: Answer) => void>()

  private constructor(private readonly socket: WebSocket) {
    socket.on('message', (data: RawData) => {
      const answer = JSON.parse((data as Buffer).toString()) as Answer
      this.waiting.get(answer.id ?? 0)?.(answer)
      this.waiting.delete(answer.id ?? 0)
    })
  }

  /** Runs `visit` there; `begin` is what the page finds when its own scripts start. */
  static async visit(address: string, begin: string, visit: (page: PlainPage) => Promise<void>): Promise<void> {
    // The next run empties this folder. The browser itself still writes there for a while after its end.
    const folder = resolve('test-results', `browser-${randomUUID()}`)
    const options = ['--headless', '--no-sandbox', '--no-first-run', '--lang=zh-CN', '--window-size=800,1000']
    const browser = spawn(findBrowser({ isWhole: true })!, [
      ...options,
      '--remote-debugging-port=0',
      `--user-data-dir=${folder}`,
    ])
    const ended = once(browser, 'exit')
    try {
      const socket = new WebSocket(await addressOf(browser.stderr))
      await once(socket, 'open')
      const page = new PlainPage(socket)
      await page.open(address, begin)
      await visit(page)
      await page.send('Browser.close')
    } finally {
      browser.kill()
      await ended
    }
  }

  private async open(url: string, begin: string): Promise<void> {
    const { targetId } = await this.send('Target.createTarget', { url: 'about:blank' })
    const { sessionId } = await this.send('Target.attachToTarget', { targetId, flatten: true })
    this.sessionId = sessionId as string
    const phone = { width: 390, height: 844, deviceScaleFactor: 1, mobile: true }
    await this.send('Emulation.setDeviceMetricsOverride', phone)
    await this.send('Page.enable')
    await this.send('Performance.enable', { timeDomain: 'threadTicks' })
    await this.send('Page.addScriptToEvaluateOnNewDocument', { source: begin })
    await this.send('Page.navigate', { url })
  }

  slowDown = (rate = SLOWNESS) => this.send('Emulation.setCPUThrottlingRate', { rate })

  /** So many px a second. At the edge, where no row shows that a mouse is over it: a finger is over none. */
  scroll = (distance: number, speed: number) =>
    this.send('Input.synthesizeScrollGesture', {
      x: 4,
      y: 500,
      yDistance: -distance,
      speed,
      gestureSourceType: 'mouse',
    })

  /** Runs in the page, where nothing of what stands around it here exists. */
  async run<Given, Result>(work: (given: Given) => Result, given?: Given): Promise<Awaited<Result>> {
    const expression = `(${work.toString()})(${JSON.stringify(given)})`
    const answer = await this.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true })
    const { result, exceptionDetails } = answer as { result: { value: Awaited<Result> }; exceptionDetails?: object }
    if (exceptionDetails) throw new Error(JSON.stringify(exceptionDetails))
    return result.value
  }

  /** For how many ms the page has kept its processor busy so far, whoever else uses this machine. */
  async workedFor(): Promise<number> {
    const { metrics } = (await this.send('Performance.getMetrics')) as { metrics: { name: string; value: number }[] }
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  }

  /** How long a tap would have had to wait at most while this ran: the page's longest task, in its processor's own time. */
  async longestTask(work: () => Promise<unknown>): Promise<number> {
    const events: TraceEvent[] = []
    const collect = (data: RawData) => {
      const { method, params } = JSON.parse((data as Buffer).toString()) as TraceReport
      if (method === 'Tracing.dataCollected') events.push(...params.value)
      return method === 'Tracing.tracingComplete'
    }
    const isComplete = new Promise<void>((resolve) => {
      this.socket.on('message', (data: RawData) => collect(data) && resolve())
    })
    // Beside one that is always on. Alone, it brings all others along, and writing them down takes 30 ms each half second.
    const includedCategories = ['v8', 'disabled-by-default-devtools.timeline']
    await this.send('Tracing.start', { traceConfig: { includedCategories } })
    await work()
    await this.send('Tracing.end')
    await isComplete
    const mains = events.filter(({ args }) => args?.name === 'CrRendererMain')
    const isOfPage = ({ pid, tid }: TraceEvent) => mains.some((main) => main.pid === pid && main.tid === tid)
    const tasks = events.filter((event) => event.name === 'RunTask' && isOfPage(event))
    return tasks.reduce((longest, { tdur = 0 }) => Math.max(longest, tdur), 0) / 1000
  }

  private async send(method: string, params: object = {}): Promise<Record<string, unknown>> {
    const id = ++this.lastId
    const answered = new Promise<Answer>((resolve) => this.waiting.set(id, resolve))
    this.socket.send(JSON.stringify({ id, method, params, sessionId: this.sessionId }))
    const { result = {}, error } = await answered
    if (error) throw new Error(`${method}: ${error.message}`)
    return result
  }
}

/** The browser says it once it has started. */
const addressOf = (output: NodeJS.ReadableStream): Promise<string> =>
  new Promise((found, reject) => {
    let said = ''
    output.on('data', (text: Buffer) => {
      said += text.toString()
      const [address] = /ws:\/\/\S+/.exec(said) ?? []
      if (address) found(address)
    })
    output.on('end', () => reject(new Error(`The browser did not start: ${said}`)))
  })
