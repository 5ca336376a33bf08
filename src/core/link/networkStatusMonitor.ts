import { getApiBaseUrl } from '../platform/apiHost'
import { nativePlugins } from '../platform/nativePlugins'
import { browserIsOnline, networkService } from './networkService'

export type ConnectivityState = 'online' | 'degraded' | 'offline'

export interface ConnectivitySnapshot {
  state: ConnectivityState
  linkUp: boolean
  lastSuccessAt: number | null
  lastFailureAt: number | null
  consecutiveFailures: number
  lastProbeAt: number | null
  probeInFlight: boolean
}

const PROBE_TIMEOUT_MS = 2_000
const PROBE_SPACING_MS = 10_000
const VERIFY_DELAY_MS = 3_000
const DEGRADED_PROBE_DELAYS_MS = [10_000, 30_000, 60_000]
const FIRST_LINK_DOWN_PROBE_MS = 2_000
const LINK_DOWN_PROBE_MS = 60_000

type Timer = ReturnType<typeof setTimeout>

const pristine = () => ({
  linkUp: true,
  lastSuccessAt: null as number | null,
  lastFailureAt: null as number | null,
  consecutiveFailures: 0,
  /** Failed health checks. Two of them make the state "degraded"; failed requests alone don't. */
  probeFailures: 0,
  lastProbeAt: null as number | null,
  probeInFlight: false,
  backoffStep: 0,
})

/** Knows whether the server can be reached, from the device's connection, health checks and the results of requests. */
class NetworkStatusMonitor {
  private initialized = false
  private isHeldOffline = false
  private now = pristine()
  /** Increased by every reset. Results that belong to an earlier epoch are ignored. */
  private epoch = 0
  private lastNotified: ConnectivitySnapshot | null = null
  private readonly listeners = new Set<(snapshot: ConnectivitySnapshot) => void>()
  private cleanups: (() => void)[] = []
  private scheduledProbeTimer: Timer | undefined
  private linkDownProbeTimer: Timer | undefined
  private inFlightController: AbortController | undefined

  async initialize(): Promise<void> {
    if (this.initialized) return
    this.initialized = true
    const { epoch } = this
    this.watchLink(epoch)
    const linkUp = await nativePlugins.network.getStatus().then(({ connected }) => connected !== false, browserIsOnline)
    if (epoch !== this.epoch) return
    this.now.linkUp = linkUp
    this.notify()
    if (linkUp) await this.probe({ force: true })
    else this.scheduleLinkDownProbe(FIRST_LINK_DOWN_PROBE_MS)
  }

  get(): ConnectivitySnapshot {
    const { lastSuccessAt, lastFailureAt, consecutiveFailures, probeFailures, lastProbeAt, probeInFlight } = this.now
    const linkUp = this.canRequest()
    const state = !linkUp ? 'offline' : probeFailures >= 2 ? 'degraded' : 'online'
    return { state, linkUp, lastSuccessAt, lastFailureAt, consecutiveFailures, lastProbeAt, probeInFlight }
  }

  canRequest = (): boolean => this.now.linkUp && !this.isHeldOffline

  /**
   * Makes the monitor report "offline" even if there is a connection, for example while the user reads records without a
   * valid session.
   */
  holdOffline(isHeld: boolean): void {
    this.isHeldOffline = isHeld
    this.notify()
  }

  /** Call this when a response has arrived. Even an error response shows that the server can be reached. */
  reportSuccess(): void {
    this.markSuccess()
    this.notify()
  }

  reportFailure(kind: string): void {
    if (kind === 'business') return
    this.markFailure()
    this.notify()
    if (this.now.consecutiveFailures >= 2) this.scheduleProbe(VERIFY_DELAY_MS)
  }

  /** Sends a health check. Returns false if it fails, and also if none was due. */
  async probe({ force = false } = {}): Promise<boolean> {
    const { lastProbeAt, probeInFlight } = this.now
    if (probeInFlight) return false
    if (!force && lastProbeAt !== null && Date.now() - lastProbeAt < PROBE_SPACING_MS) return false
    const { epoch } = this
    const wasUp = this.now.linkUp
    const controller = new AbortController()
    this.inFlightController = controller
    this.now.lastProbeAt = Date.now()
    this.now.probeInFlight = true
    this.notify()
    const healthy = await askHealth(controller)
    if (epoch !== this.epoch) return false
    // If the connection was lost during the health check, its response says nothing about the current state.
    const isOutdated = wasUp && !this.now.linkUp
    if (healthy && !isOutdated) {
      this.setLink(true)
      this.cancelLinkDownProbe()
      this.markSuccess()
    } else if (!healthy) {
      this.markFailure()
      this.now.probeFailures += 1
    }
    this.inFlightController = undefined
    this.now.probeInFlight = false
    this.notify()
    this.planNextProbe()
    return healthy
  }

  subscribe(listener: (snapshot: ConnectivitySnapshot) => void): () => void {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  reset(): void {
    this.epoch += 1
    this.cancelProbe()
    this.cancelLinkDownProbe()
    this.inFlightController?.abort()
    this.inFlightController = undefined
    this.cleanups.splice(0).forEach((cleanup) => cleanup())
    this.initialized = false
    this.now = pristine()
    this.lastNotified = null
    this.notify()
  }

  private watchLink(epoch: number): void {
    void nativePlugins.network
      .addListener('networkStatusChange', ({ connected }) => this.changeLink(connected))
      .then((handle) => {
        const remove = () => void handle.remove().catch(() => undefined)
        if (epoch === this.epoch) this.cleanups.push(remove)
        else remove()
      })
      .catch(() => undefined)
    if (typeof window === 'undefined') return
    const listen = (target: EventTarget, event: string, listener: () => void) => {
      target.addEventListener(event, listener)
      this.cleanups.push(() => target.removeEventListener(event, listener))
    }
    listen(window, 'online', () => this.changeLink(true))
    listen(window, 'offline', () => this.changeLink(false))
    listen(document, 'visibilitychange', () => {
      if (document.visibilityState === 'visible') void this.probe()
    })
  }

  private changeLink(linkUp: boolean): void {
    if (linkUp === this.now.linkUp) return
    this.setLink(linkUp)
    this.notify()
    this.cancelProbe()
    if (linkUp) {
      this.cancelLinkDownProbe()
      void this.probe({ force: true })
    } else this.scheduleLinkDownProbe(FIRST_LINK_DOWN_PROBE_MS)
  }

  private setLink(linkUp: boolean): void {
    this.now.linkUp = linkUp
    networkService.setOnline(linkUp)
  }

  private markSuccess(): void {
    Object.assign(this.now, { lastSuccessAt: Date.now(), consecutiveFailures: 0, probeFailures: 0, backoffStep: 0 })
    this.cancelProbe()
  }

  private markFailure(): void {
    this.now.lastFailureAt = Date.now()
    this.now.consecutiveFailures += 1
  }

  private planNextProbe(): void {
    const { linkUp, probeFailures, backoffStep } = this.now
    if (!linkUp) this.scheduleLinkDownProbe(LINK_DOWN_PROBE_MS)
    else if (probeFailures === 0) this.cancelProbe()
    else if (probeFailures === 1) this.scheduleProbe(VERIFY_DELAY_MS)
    else if (!this.scheduledProbeTimer) {
      this.now.backoffStep += 1
      this.scheduleProbe(DEGRADED_PROBE_DELAYS_MS[Math.min(backoffStep, 2)]!)
    }
  }

  private scheduleProbe(delay: number): void {
    this.scheduledProbeTimer ??= setTimeout(() => {
      this.scheduledProbeTimer = undefined
      void this.probe({ force: true })
    }, delay)
  }

  private scheduleLinkDownProbe(delay: number): void {
    this.linkDownProbeTimer ??= setTimeout(() => {
      this.linkDownProbeTimer = undefined
      // The device may report that it is offline although the server can be reached, through a proxy for example.
      if (!this.now.linkUp) void this.probe({ force: true })
    }, delay)
  }

  private cancelProbe(): void {
    clearTimeout(this.scheduledProbeTimer)
    this.scheduledProbeTimer = undefined
  }

  private cancelLinkDownProbe(): void {
    clearTimeout(this.linkDownProbeTimer)
    this.linkDownProbeTimer = undefined
  }

  private notify(): void {
    const snapshot = this.get()
    if (JSON.stringify(snapshot) === JSON.stringify(this.lastNotified)) return
    this.lastNotified = snapshot
    this.listeners.forEach((listener) => listener(snapshot))
  }
}

async function askHealth(controller: AbortController): Promise<boolean> {
  const url = `${getApiBaseUrl().replace(/\/$/, '')}/healthz`
  let timer: Timer | undefined
  const tooLate = new Promise<false>((resolve) => {
    timer = setTimeout(() => {
      controller.abort()
      resolve(false)
    }, PROBE_TIMEOUT_MS)
  })
  const answer = async () => (await fetch(url, { cache: 'no-store', signal: controller.signal })).ok
  const healthy = await Promise.race([answer().catch(() => false), tooLate])
  clearTimeout(timer)
  return healthy
}

export const networkStatusMonitor = new NetworkStatusMonitor()
