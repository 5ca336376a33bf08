import { appLogger } from '../log/appLogger'
import { nativePlugins, type LinkStatus } from '../platform/nativePlugins'

type LinkListener = (status: LinkStatus) => void

export const browserIsOnline = (): boolean => typeof navigator === 'undefined' || navigator.onLine !== false

const browserStatus = (): LinkStatus => {
  const connected = browserIsOnline()
  return { connected, connectionType: connected ? 'unknown' : 'none' }
}

/** Whether the device has a network connection. Without one, local copies are used and the server is not asked. */
export class NetworkService {
  private isOnline = true
  private isHeldOffline = false
  private initialized = false
  private readonly listeners = new Set<LinkListener>()

  async initialize(): Promise<void> {
    if (this.initialized) return
    this.initialized = true
    try {
      this.isOnline = (await nativePlugins.network.getStatus()).connected
      await nativePlugins.network.addListener('networkStatusChange', (status) => this.change(status))
    } catch (failure) {
      appLogger.error('[Network] Failed to initialize network service', { error: String(failure) })
      this.isOnline = browserIsOnline()
      if (typeof window === 'undefined') return
      window.addEventListener('online', () => this.change({ connected: true, connectionType: 'unknown' }))
      window.addEventListener('offline', () => this.change({ connected: false, connectionType: 'none' }))
    }
  }

  getStatus = (): boolean => this.isOnline && !this.isHeldOffline

  /** Makes the app behave as if it were offline, whatever the device reports. */
  holdOffline(isHeld: boolean): void {
    if (this.isHeldOffline === isHeld) return
    this.isHeldOffline = isHeld
    this.tell(this.isOnline ? 'unknown' : 'none')
  }

  async getStatusAsync(): Promise<LinkStatus> {
    try {
      return await nativePlugins.network.getStatus()
    } catch {
      return browserStatus()
    }
  }

  addListener(listener: LinkListener): () => void {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  /**
   * Called by the network monitor, which may notice a change before the device reports it. Without this call, lists
   * that are refreshed at that moment would get outdated local copies.
   */
  setOnline(connected: boolean): void {
    // A phone also reports a change from Wi-Fi to mobile data, although it stays online.
    if (connected === this.isOnline) return
    this.isOnline = connected
    appLogger.info(connected ? '[Network] Network restored' : '[Network] Network lost')
  }

  private change(status: LinkStatus): void {
    this.setOnline(status.connected)
    this.tell(status.connectionType)
  }

  private tell(connectionType: string): void {
    const connected = this.getStatus()
    this.listeners.forEach((listener) => listener({ connected, connectionType: connected ? connectionType : 'none' }))
  }
}

export const networkService = new NetworkService()
