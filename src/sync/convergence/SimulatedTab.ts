import { AsyncLocalStorage } from 'node:async_hooks'
import Dexie from 'dexie'
import type { createTestServer } from '../../../server/testServer'

/** A fault that a request can have. */
export type RequestFault =
  | 'lost'
  | 'lost-answer'
  | 'slow'
  | 'broken-server'
  | 'busy-server'
  | 'conflict'
  | 'expired-login'

export type App = Awaited<ReturnType<typeof loadApp>>

/** A device with one browser profile. All tabs of the device share this data. */
export class SimulatedDevice {
  readonly indexedDB = new IDBFactory()
  readonly storage = new Map<string, string>()
  isOnline = true
  /** Whether the storage is full, so that writes fail. */
  isFull = false
  private readonly locks = new Map<string, Promise<unknown>>()

  constructor(
    readonly server: ReturnType<typeof createTestServer>,
    /** By how many milliseconds the device's clock is wrong. */
    public clockError = 0,
  ) {}

  /** Simulates `navigator.locks`. The next task starts when the one before is done or its tab has crashed. */
  lock<T>(name: string, life: Life, task: () => Promise<T>): Promise<T> {
    const turn = this.locks.get(name) ?? Promise.resolve()
    const result = turn.then(() => (life.isOver ? new Promise<T>(() => undefined) : task()))
    const isFree = Promise.race([result.catch(() => undefined), life.end])
    this.locks.set(name, isFree)
    return result
  }
}

/** The time from opening a tab to its crash. Afterwards none of its code continues. */
class Life {
  isOver = false
  private finish = () => undefined as void
  readonly end = new Promise<void>((resolve) => {
    this.finish = resolve
  })
  readonly faults: RequestFault[] = []

  constructor(readonly device: SimulatedDevice) {}

  over(): void {
    this.isOver = true
    this.finish()
  }
}

const lives = new AsyncLocalStorage<Life>()
const currentLife = (): Life => lives.getStore()!
const realSetTimeout = globalThis.setTimeout
const nextTurn = () => new Promise<void>((resolve) => void setImmediate(resolve))

/**
 * Replaces the browser's globals, such as `localStorage`. `AsyncLocalStorage` tells which tab uses them, so that each
 * tab gets the data of its own device.
 */
export function installSimulatedBrowser(): void {
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => currentLife().device.storage.get(key) ?? null,
    setItem: (key: string, value: string) => void currentLife().device.storage.set(key, value),
    removeItem: (key: string) => void currentLife().device.storage.delete(key),
  })
  vi.stubGlobal('navigator', {
    userAgent: '',
    get onLine() {
      return currentLife().device.isOnline
    },
    locks: {
      request: <T>(name: string, task: () => Promise<T>) => currentLife().device.lock(name, currentLife(), task),
    },
  })
  vi.stubGlobal('fetch', send)
  vi.stubGlobal('Date', wrongClocks)
  vi.stubGlobal('setTimeout', (run: () => void, delay?: number) => {
    const life = lives.getStore()
    return realSetTimeout(() => {
      if (!life?.isOver) run()
    }, delay)
  })
}

const RealDate = Date
const now = () => RealDate.now() + (lives.getStore()?.device.clockError ?? 0)
const wrongClocks = new Proxy(RealDate, {
  construct: (clock, given) => (given.length ? Reflect.construct(clock, given) : new clock(now())) as object,
  get: (clock, name) => (name === 'now' ? now : (Reflect.get(clock, name) as unknown)),
})

async function send(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const life = currentLife()
  const { device } = life
  const never = () => new Promise<never>(() => undefined)
  if (life.isOver) return never()
  if (!device.isOnline) throw new TypeError('Failed to fetch')
  // The health check always succeeds, whatever faults the other requests have.
  if ((input as string).endsWith('/healthz')) return new Response()
  const fault = life.faults.shift()
  if (fault === 'lost') throw new TypeError('Failed to fetch')
  if (fault === 'broken-server') return refusal(503, '服务暂不可用')
  if (fault === 'busy-server') return refusal(429, '请求过于频繁')
  if (fault === 'conflict') return refusal(409, '记录已被修改')
  if (fault === 'expired-login') return refusal(401, '登录已过期', 'TOKEN_EXPIRED')
  if (fault === 'slow') for (let turn = 0; turn < 20; turn += 1) await nextTurn()
  const answer = await lives.exit(() => device.server.fetch(input, init))
  await nextTurn()
  if (life.isOver) return never()
  if (fault === 'lost-answer' || !device.isOnline) throw new TypeError('Failed to fetch')
  return answer
}

const refusal = (status: number, message: string, code?: string) =>
  Response.json({ error: { message, code } }, { status })

/** One tab of a device, with its own instance of all modules of the app. */
export class SimulatedTab {
  private life: Life
  private app!: App

  private constructor(readonly device: SimulatedDevice) {
    this.life = new Life(device)
  }

  static async open(device: SimulatedDevice): Promise<SimulatedTab> {
    const tab = new SimulatedTab(device)
    await tab.run(async () => {
      tab.app = await loadApp(device)
    })
    return tab
  }

  /** Runs `task` in this tab. Returns `undefined` if the tab crashes meanwhile. */
  run<T>(task: (app: App) => Promise<T>): Promise<T | undefined> {
    const { life } = this
    return lives.run(life, () => Promise.race([task(this.app), life.end.then(() => undefined)]))
  }

  failNext(...faults: RequestFault[]): void {
    this.life.faults.push(...faults)
  }

  clearFaults(): void {
    this.life.faults.length = 0
  }

  /** Stops everything that the tab is doing, and opens it again. */
  async crash(): Promise<void> {
    this.life.over()
    this.life = new Life(this.device)
    await this.run(async (app) => app.reopen())
  }

  /** Tells the app whether the device is online. */
  notifyConnection(): void {
    lives.run(this.life, () => this.app.reportConnection(this.device.isOnline))
  }
}

async function loadApp(device: SimulatedDevice) {
  vi.resetModules()
  Dexie.dependencies.indexedDB = device.indexedDB
  const listeners: ((status: { connected: boolean; connectionType: string }) => void)[] = []
  const network = {
    getStatus: async () => ({ connected: device.isOnline, connectionType: 'wifi' }),
    addListener: async (_event: string, listener: (typeof listeners)[number]) => {
      listeners.push(listener)
      return { remove: async () => undefined }
    },
  }
  vi.doMock('@/core/platform/nativePlugins', () => ({ nativePlugins: { network } }))
  const { db, clearAllData } = await import('@/localdata/db')
  const { clearUserData } = await import('@/localdata/clearUserData')
  db.use({
    stack: 'dbcore',
    create: (core) => ({
      ...core,
      table(name) {
        const table = core.table(name)
        const mutate: typeof table.mutate = (request) =>
          device.isFull && (request.type === 'add' || request.type === 'put')
            ? Promise.reject(new DOMException('full', 'QuotaExceededError'))
            : table.mutate(request)
        return { ...table, mutate }
      },
    }),
  })
  const { diaryRepository } = await import('@/localdata/repositories/diaryRepository')
  const { goalRepository } = await import('@/localdata/repositories/goalRepository')
  const { todoRepository } = await import('@/localdata/repositories/todoRepository')
  const { noteMessageRepository } = await import('@/localdata/repositories/noteMessageRepository')
  const { tagRepository } = await import('../push/pushTag')
  const { enqueueOfflineWrite, requeueDeadLetters } = await import('@/localdata/outbox/outbox')
  const { drainOutbox } = await import('@/localdata/outbox/drainOutbox')
  const { networkService } = await import('@/core/link/networkService')
  const { apiClient } = await import('@/core/http/apiClient')
  const { queued } = await import('@/core/http/writes')
  const { appLogger } = await import('@/core/log/appLogger')
  const { SyncEngineService } = await import('../SyncEngine')
  const { DiariesApi } = await import('@/services/DiariesApi')
  const { GoalsApi } = await import('@/services/GoalsApi')
  const { TodosApi } = await import('@/services/TodosApi')
  const { JottingsApi } = await import('@/services/JottingsApi')
  for (const level of ['debug', 'info', 'warn', 'error'] as const) vi.spyOn(appLogger, level).mockReturnValue(undefined)
  await networkService.initialize()
  // No real pauses between two attempts: they would only make the test slow.
  const startEngine = () => new SyncEngineService({ wait: nextTurn, nextPassMs: 2 ** 30 })
  const app = {
    db,
    clearAllData,
    clearUserData,
    DiariesApi,
    GoalsApi,
    TodosApi,
    JottingsApi,
    diaryRepository,
    goalRepository,
    todoRepository,
    noteMessageRepository,
    tagRepository,
    enqueueOfflineWrite,
    requeueDeadLetters,
    drainOutbox: () => drainOutbox({ send: (item) => queued.patch('/users/me/assistant-settings', item.payload) }),
    engine: startEngine(),
    reopen: () => {
      app.engine = startEngine()
    },
    signIn: (token: string) => apiClient.setToken(token),
    reportConnection: (connected: boolean) => listeners.forEach((tell) => tell({ connected, connectionType: 'wifi' })),
  }
  return app
}
