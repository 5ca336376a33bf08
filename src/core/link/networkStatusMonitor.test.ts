import { nativePlugins, type LinkStatus } from '../platform/nativePlugins'
import { networkService } from './networkService'
import { networkStatusMonitor } from './networkStatusMonitor'

let health: () => Promise<Response>
let probedAt: number[]
let changeLink: (status: LinkStatus) => void

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  probedAt = []
  health = async () => new Response()
  vi.stubGlobal('fetch', async (_: string, { signal }: RequestInit) => {
    probedAt.push(Date.now())
    return Promise.race([
      health(),
      new Promise<never>((_resolve, reject) => signal!.addEventListener('abort', () => reject(new Error('aborted')))),
    ])
  })
  nativePlugins.network = {
    getStatus: async () => ({ connected: true, connectionType: 'wifi' }),
    addListener: async (_, listener) => {
      changeLink = listener
      return { remove: async () => undefined }
    },
  }
})

afterEach(() => {
  networkStatusMonitor.reset()
  vi.useRealTimers()
})

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
const state = () => networkStatusMonitor.get().state

test('two failed health checks give the state "degraded", and the next ones follow after 10, 30 and 60 seconds', async () => {
  health = async () => new Response(null, { status: 502 })
  await networkStatusMonitor.initialize()
  expect(state()).toBe('online')
  await seconds(3)
  expect(state()).toBe('degraded')
  await seconds(160)
  expect(probedAt).toEqual([0, 3_000, 13_000, 43_000, 103_000, 163_000])
  networkStatusMonitor.reportSuccess()
  expect(state()).toBe('online')
  await seconds(120)
  expect(probedAt).toHaveLength(6)
})

test('a health check has a timeout of 2 seconds', async () => {
  health = () => new Promise(() => undefined)
  void networkStatusMonitor.initialize()
  await seconds(1.999)
  expect(networkStatusMonitor.get()).toMatchObject({ probeInFlight: true, consecutiveFailures: 0 })
  await seconds(0.001)
  expect(networkStatusMonitor.get()).toMatchObject({ probeInFlight: false, consecutiveFailures: 1 })
})

test('a health check that succeeds after the connection was lost does not change the state', async () => {
  let answer: (response: Response) => void = () => undefined
  health = () => new Promise((resolve) => (answer = resolve))
  void networkStatusMonitor.initialize()
  await seconds(0.1)
  changeLink({ connected: false, connectionType: 'none' })
  answer(new Response())
  await seconds(0.1)
  expect(state()).toBe('offline')
})

test('when the connection changes, the service for local fallbacks knows it before the listeners do', async () => {
  await networkStatusMonitor.initialize()
  const heard: boolean[] = []
  const leave = networkStatusMonitor.subscribe(({ linkUp }) => heard.push(linkUp === networkService.getStatus()))
  changeLink({ connected: false, connectionType: 'none' })
  changeLink({ connected: true, connectionType: 'wifi' })
  changeLink({ connected: false, connectionType: 'none' })
  // The device still reports no connection, but the next health check succeeds.
  await seconds(2)
  leave()
  expect(new Set(heard)).toEqual(new Set([true]))
})

test('a health check from before a reset is ignored, and the monitor can start again', async () => {
  let answer: (response: Response) => void = () => undefined
  health = () => new Promise((resolve) => (answer = resolve))
  void networkStatusMonitor.initialize()
  await seconds(1)
  networkStatusMonitor.reset()
  answer(new Response())
  await seconds(5)
  expect(networkStatusMonitor.get()).toMatchObject({ state: 'online', lastSuccessAt: null, lastProbeAt: null })
  health = async () => new Response()
  await networkStatusMonitor.initialize()
  expect(networkStatusMonitor.get().lastSuccessAt).toBe(6_000)
})

test('while the device is offline there is a health check after 2 seconds, and then every minute', async () => {
  health = async () => Promise.reject(new TypeError('Failed to fetch'))
  nativePlugins.network.getStatus = async () => ({ connected: false, connectionType: 'none' })
  await networkStatusMonitor.initialize()
  await seconds(125)
  expect([state(), probedAt]).toEqual(['offline', [2_000, 62_000, 122_000]])
})

test('a successful health check corrects a device that reports offline', async () => {
  await networkStatusMonitor.initialize()
  changeLink({ connected: false, connectionType: 'none' })
  expect(networkStatusMonitor.canRequest()).toBe(false)
  await seconds(2)
  expect([state(), probedAt]).toEqual(['online', [0, 2_000]])
})

test('two requests without a response cause one health check 3 seconds later', async () => {
  await networkStatusMonitor.initialize()
  networkStatusMonitor.reportFailure('business')
  networkStatusMonitor.reportFailure('transport')
  networkStatusMonitor.reportFailure('gateway')
  await seconds(2)
  networkStatusMonitor.reportFailure('gateway')
  await seconds(10)
  expect(probedAt).toEqual([0, 3_000])
})

test('listeners are only called for changes', async () => {
  await networkStatusMonitor.initialize()
  const listener = vi.fn()
  const stop = networkStatusMonitor.subscribe(listener)
  networkStatusMonitor.reportSuccess()
  expect(listener).not.toHaveBeenCalled()
  await seconds(1)
  networkStatusMonitor.reportSuccess()
  expect(listener).toHaveBeenCalledOnce()
  stop()
})
