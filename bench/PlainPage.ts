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
  /** The CPU time of the thread, in microseconds. */
  tdur?: number
  args?: { name?: string }
}

interface TraceReport {
  method?: string
  params: { value: TraceEvent[] }
}

/** A phone's processor is about this many times slower than that of this machine. */
export const SLOWNESS = 4

/**
 * Controls a page in a browser without Playwright. Playwright watches every request, so a page takes three times
 * as long to receive a large response.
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

  /** Opens a page, and runs `visit` with it. The script `begin` runs before the page's own scripts. */
  static async visit(address: string, begin: string, visit: (page: PlainPage) => Promise<void>): Promise<void> {
    // Each browser gets a profile folder of its own, because it may still write there after it was closed. The next run
    // deletes these folders.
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

  /** `speed` is in px per second. The mouse stays at the left edge, so no row shows its hover style, as on a phone. */
  scroll = (distance: number, speed: number) =>
    this.send('Input.synthesizeScrollGesture', {
      x: 4,
      y: 500,
      yDistance: -distance,
      speed,
      gestureSourceType: 'mouse',
    })

  /** Runs a function in the page. The function can't use variables from outside. */
  async run<Given, Result>(work: (given: Given) => Result, given?: Given): Promise<Awaited<Result>> {
    const expression = `(${work.toString()})(${JSON.stringify(given)})`
    const answer = await this.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true })
    const { result, exceptionDetails } = answer as { result: { value: Awaited<Result> }; exceptionDetails?: object }
    if (exceptionDetails) throw new Error(JSON.stringify(exceptionDetails))
    return result.value
  }

  /** How many ms of CPU time the page has used so far. Other programs on this machine don't count. */
  async workedFor(): Promise<number> {
    const { metrics } = (await this.send('Performance.getMetrics')) as { metrics: { name: string; value: number }[] }
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  }

  /** The longest task of the page while `work` runs, in ms of CPU time. A tap would have to wait that long at most. */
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
    // Without "v8" in this list, the browser would record all categories, which makes the page slower.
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

/** Returns the address for controlling the browser, which the browser prints once it has started. */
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
