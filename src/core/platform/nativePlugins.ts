import { registerPlugin, type PluginListenerHandle } from '@capacitor/core'

type Listen<Event, Payload> = (event: Event, listener: (payload: Payload) => void) => Promise<PluginListenerHandle>

export interface WechatPlugin {
  login(options: { scope: string }): Promise<{ code?: string }>
}

export interface LinkStatus {
  connected: boolean
  connectionType: string
}

interface NetworkPlugin {
  getStatus(): Promise<LinkStatus>
  addListener: Listen<'networkStatusChange', LinkStatus>
}

interface KeepAwakePlugin {
  keepAwake(): Promise<void>
  allowSleep(): Promise<void>
}

/** What a tapped push message carries. */
export type PushClickPayload = Record<string, unknown>

interface UniPushPlugin {
  registerPush(): Promise<{ success: boolean; deviceId?: string }>
  getDeviceId(): Promise<{ deviceId?: string }>
  getLastNotification(): Promise<{ data?: PushClickPayload }>
  addListener: Listen<'notificationClick' | 'notification', { data?: PushClickPayload } & PushClickPayload>
}

/** A file that another app handed over. */
export interface ShareItem {
  uri: string
  name: string
  mimeType: string
  size: number
  platform: string
}

interface ShareInboxPlugin {
  getPendingShares(): Promise<{ items: ShareItem[] }>
  addListener: Listen<'share', { items: ShareItem[] }>
}

export interface SystemBars {
  background: string
  darkIcons: boolean
}

interface SystemAppearancePlugin {
  apply(bars: SystemBars): Promise<void>
}

interface ScreenOrientationPlugin {
  lockLandscape(): Promise<void>
  lockPortrait(): Promise<void>
  unlock(): Promise<void>
}

interface ApkInstallerPlugin {
  install(options: { path: string }): Promise<void>
}

/** The link plug-in has a browser form of its own; the app asks the same questions everywhere. */
const browserNetwork = (): NetworkPlugin => {
  const status = (): LinkStatus => ({
    connected: navigator.onLine,
    connectionType: navigator.onLine ? 'unknown' : 'none',
  })
  return {
    getStatus: async () => status(),
    addListener: async (_, listener) => {
      const tell = () => listener(status())
      const remove = async () => ['online', 'offline'].forEach((event) => window.removeEventListener(event, tell))
      ;['online', 'offline'].forEach((event) => window.addEventListener(event, tell))
      return { remove }
    },
  }
}

/**
 * Every handle into the phone's own code, in one place. A call on a handle that this platform
 * does not have rejects; tests put their own in its stead.
 */
export const nativePlugins = {
  wechat: registerPlugin<WechatPlugin>('Wechat'),
  network: registerPlugin<NetworkPlugin>('Network', { web: browserNetwork }),
  keepAwake: registerPlugin<KeepAwakePlugin>('KeepAwake'),
  uniPush: registerPlugin<UniPushPlugin>('UniPush'),
  shareInbox: registerPlugin<ShareInboxPlugin>('ShareInbox'),
  systemAppearance: registerPlugin<SystemAppearancePlugin>('SystemAppearance'),
  screenOrientation: registerPlugin<ScreenOrientationPlugin>('ScreenOrientation'),
  apkInstaller: registerPlugin<ApkInstallerPlugin>('ApkInstaller'),
}
