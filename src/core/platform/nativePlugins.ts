import { App } from '@capacitor/app'
import { Browser } from '@capacitor/browser'
import type { CameraPlugin } from '@capacitor/camera'
import { registerPlugin, type PluginListenerHandle } from '@capacitor/core'
import { Filesystem } from '@capacitor/filesystem'
import { Geolocation } from '@capacitor/geolocation'
import { Haptics } from '@capacitor/haptics'
import { Keyboard } from '@capacitor/keyboard'
import { LocalNotifications } from '@capacitor/local-notifications'
import { Network } from '@capacitor/network'
import { Preferences } from '@capacitor/preferences'
import { Share } from '@capacitor/share'
import { SplashScreen } from '@capacitor/splash-screen'
import { StatusBar } from '@capacitor/status-bar'
import type { FilePickerPlugin } from '@capawesome/capacitor-file-picker'
import type { CapacitorUpdaterPlugin } from '@capgo/capacitor-updater'

type Listen<Event, Payload> = (event: Event, listener: (payload: Payload) => void) => Promise<PluginListenerHandle>

export interface LinkStatus {
  connected: boolean
  connectionType: string
}

interface NetworkPlugin {
  getStatus(): Promise<LinkStatus>
  addListener: Listen<'networkStatusChange', LinkStatus>
}

// Sign-in, push messages, and content that other apps share

export interface WechatPlugin {
  login(options: { scope: string }): Promise<{ code?: string }>
}

/** The data of a push message that the user has tapped. */
export interface PushClickPayload {
  notificationId?: string
  title?: string
  body?: string
  page?: string
  type?: string
}

interface UniPushPlugin {
  registerPush(): Promise<{ success: boolean; deviceId?: string }>
  getDeviceId(): Promise<{ deviceId?: string }>
  getLastNotification(): Promise<{ data?: PushClickPayload }>
  checkPermission(): Promise<{ granted: boolean }>
  requestPermission(): Promise<{ granted: boolean; deniedForever?: boolean }>
  openNotificationSettings(): Promise<void>
  /** Some phones put the payload into `data`, others pass the payload itself. */
  addListener: Listen<'notificationClick' | 'notification', PushClickPayload & { data?: PushClickPayload }>
}

/** A file that another app has shared with this one. */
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

export interface ScreenshotItem {
  uri: string
  takenAtMs: number
  name?: string
  mimeType?: string
  size?: number
}

interface ScreenshotInboxPlugin {
  checkPermission(): Promise<{ status: string }>
  requestPermission(): Promise<{ status: string }>
  getLatestScreenshot(options: { sinceMs: number }): Promise<{ item?: ScreenshotItem | null }>
}

interface ClipboardPlugin {
  readText(): Promise<{ text?: string }>
}

// Screen and system bars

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

interface KeepAwakePlugin {
  keepAwake(): Promise<void>
  allowSleep(): Promise<void>
}

interface PrivacyScreenPlugin {
  setSecure(options: { enabled: boolean }): Promise<void>
  setCover(options: { enabled: boolean }): Promise<void>
  hide(): Promise<void>
}

/** Counts down to `endAt` or up from `startAt`, both in milliseconds since the epoch. */
export type CountdownNotice = { title: string; body: string } & ({ endAt: number } | { startAt: number })

interface CountdownNotificationPlugin {
  show(notice: CountdownNotice): Promise<void>
  hide(): Promise<void>
}

interface CalendarPlugin {
  addEvent(event: { title: string; description: string; date: string }): Promise<void>
}

// Sound and video

interface AudioRoutePlugin {
  startListening(): Promise<void>
  addListener: Listen<'audioRouteChanged', void>
}

interface AudioSessionPlugin {
  configureForRecording(options?: { preferBuiltInMic: boolean }): Promise<void>
  configureForPlayback(): Promise<void>
}

export interface NowPlayingInfo {
  playing: boolean
  title: string
  artist?: string
  position?: number
  duration?: number
  /** The page to open when the user taps the player in the system's notifications. */
  route?: string
}

interface BackgroundPlaybackPlugin {
  enable(): Promise<void>
  disable(): Promise<void>
  reset(): Promise<void>
  setNowPlaying(info: NowPlayingInfo): Promise<void>
  addListener: Listen<'audioCommand', { command: string }> & Listen<'playerRoute', { route: string }>
}

interface VideoCompressorPlugin {
  compressVideo(options: { sourcePath: string; quality: 'HIGH' }): Promise<{ success: boolean; destPath?: string }>
  cancel(): Promise<{ cancelled: boolean }>
  addListener: Listen<'onProgress', { status: string }>
}

// Files, and sharing them with other apps

interface MediaSaverPlugin {
  saveMedia(file: { filePath: string; fileName: string; mimeType: string; type: 'image' | 'video' }): Promise<void>
}

export interface NativeFolderPick {
  name: string
  sessionId: string
  files: { name: string; size: number; mimeType: string; relativePath: string; uri: string }[]
}

interface FolderPickerPlugin {
  pickFolder(): Promise<NativeFolderPick>
  clearFolder(options: { sessionId: string }): Promise<void>
}

interface ApkInstallerPlugin {
  getNativeVersionInfo(): Promise<{ versionName?: string; nativeCapability?: number }>
  canInstallUnknownApps(): Promise<{ allowed: boolean }>
  openInstallSettings(): Promise<void>
  downloadAndInstall(options: { url: string; expectedSize?: number }): Promise<{ filePath: string }>
  installApk(options: { filePath: string }): Promise<void>
}

interface MediaHandOver {
  kind: string
  session: string
  names: string[]
}

interface SocialPublishSharePlugin {
  shareMedia(media: MediaHandOver & { platform: string }): Promise<{ opened: boolean }>
  openApp(options: { platform: string }): Promise<{ opened: boolean }>
}

interface XiaohongshuSharePlugin {
  shareMedia(media: MediaHandOver): Promise<{ opened: boolean }>
  openApp(): Promise<{ opened: boolean }>
}

// Signing and encryption keys that are protected by biometrics

interface AdminApprovalPlugin {
  available(): Promise<{ available: boolean }>
  sign(options: { challenge: string }): Promise<{ signature: string; publicKey: string }>
}

interface WrapKey {
  publicKey?: string
  keyId?: string
  scheme?: string
}

interface BiometricPlugin {
  authenticate(): Promise<{ token?: string }>
  getPublicKey(): Promise<{ publicKey?: string }>
  getWrapPublicKey(): Promise<WrapKey & { usable?: boolean }>
  resetWrapKey(): Promise<WrapKey>
  wrapVaultKey(options: { plaintextB64: string }): Promise<{ wrappedB64?: string; keyId?: string }>
  unwrapVaultKey(options: { ciphertextB64: string }): Promise<{ masterKeyB64?: string; keyId?: string }>
}

const onlyNative = (name: string) => async (): Promise<never> => {
  throw new Error(`${name} is only available on native platforms`)
}

/**
 * All plug-ins of the phone app. A call rejects if this platform doesn't have the plug-in. Tests replace them:
 * `Object.assign(nativePlugins, { app: … })`.
 */
export const nativePlugins = {
  app: App,
  browser: Browser,
  filesystem: Filesystem,
  geolocation: Geolocation,
  haptics: Haptics,
  keyboard: Keyboard,
  localNotifications: LocalNotifications,
  network: Network as NetworkPlugin,
  preferences: Preferences,
  share: Share,
  splashScreen: SplashScreen,
  statusBar: StatusBar,
  // The packages of these two plug-ins aren't imported: they contain code for browsers, which the app doesn't need.
  camera: registerPlugin<CameraPlugin>('Camera'),
  filePicker: registerPlugin<FilePickerPlugin>('FilePicker'),
  // The package of this plug-in isn't imported: it could put old pages into the browser history after a reload.
  liveUpdate: registerPlugin<CapacitorUpdaterPlugin>('CapacitorUpdater'),

  adminApproval: registerPlugin<AdminApprovalPlugin>('AdminApproval'),
  apkInstaller: registerPlugin<ApkInstallerPlugin>('ApkInstaller'),
  audioRoute: registerPlugin<AudioRoutePlugin>('AudioRoute'),
  audioSession: registerPlugin<AudioSessionPlugin>('AudioSession'),
  backgroundPlayback: registerPlugin<BackgroundPlaybackPlugin>('BackgroundPlayback'),
  biometric: registerPlugin<BiometricPlugin>('Biometric'),
  calendar: registerPlugin<CalendarPlugin>('Calendar'),
  clipboard: registerPlugin<ClipboardPlugin>('VelmorineClipboard'),
  countdownNotification: registerPlugin<CountdownNotificationPlugin>('CountdownNotification', {
    web: {
      show: async () => {
        throw new Error('CountdownNotification 仅原生可用')
      },
      hide: async () => undefined,
    },
  }),
  folderPicker: registerPlugin<FolderPickerPlugin>('FolderPicker', {
    web: { pickFolder: onlyNative('FolderPicker'), clearFolder: async () => undefined },
  }),
  keepAwake: registerPlugin<KeepAwakePlugin>('KeepAwake'),
  mediaSaver: registerPlugin<MediaSaverPlugin>('MediaSaver'),
  privacyScreen: registerPlugin<PrivacyScreenPlugin>('PrivacyScreen'),
  screenOrientation: registerPlugin<ScreenOrientationPlugin>('ScreenOrientation'),
  screenshotInbox: registerPlugin<ScreenshotInboxPlugin>('ScreenshotInbox'),
  shareInbox: registerPlugin<ShareInboxPlugin>('ShareInbox'),
  socialPublishShare: registerPlugin<SocialPublishSharePlugin>('SocialPublishShare'),
  systemAppearance: registerPlugin<SystemAppearancePlugin>('SystemAppearance'),
  uniPush: registerPlugin<UniPushPlugin>('UniPush'),
  videoCompressor: registerPlugin<VideoCompressorPlugin>('NativeVideoCompressor', {
    web: {
      compressVideo: onlyNative('NativeVideoCompressor'),
      cancel: async () => ({ cancelled: false }),
      addListener: async () => ({ remove: async () => undefined }),
    },
  }),
  wechat: registerPlugin<WechatPlugin>('Wechat'),
  xiaohongshuShare: registerPlugin<XiaohongshuSharePlugin>('XiaohongshuShare'),
}
