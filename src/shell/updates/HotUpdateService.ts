import { getAppVersion } from '@/core/http/appVersion'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { messageOf } from '@/core/text/messageOf'
import { activateBundle, readActiveBundle, type ActivationOutcome } from './activateBundle'
import { askUpdateServer, requireSecureAddress } from './askUpdateServer'
import { downloadBundleWithWatchdog } from './downloadBundle'
import { readUpdatePreference, writeUpdatePreference } from './updatePreferences'
import { keepWaitingBundle, readWaitingBundle } from './waitingBundle'

const CHECK_PATH: string = import.meta.env.VITE_LIVE_UPDATE_PATH ?? '/app/live-update'

const SKIPPED_VERSION = 'hotupdate_skipped_version'
export const APPLIED_VERSION = 'hotupdate_applied_version'

const STILL_RUNNING: Record<ActivationOutcome, [progress: number, message: string]> = {
  'set-failed': [0, '更新失败：应用未能激活更新包，请重试'],
  'manual-restart': [100, '更新包已下载，但应用未能自动重启；请关闭 App 后重新打开完成更新'],
}

export interface HotUpdateManifest {
  version: string
  url: string
  checksum: string
  /** Release notes. */
  message?: string
}

export interface HotUpdateProgress {
  status: 'confirming' | 'downloading' | 'extracting' | 'error' | 'cancelled' | 'done'
  /** A whole percentage. */
  progress: number
  message: string
  versionInfo?: HotUpdateManifest
}

type ProgressCallback = (state: HotUpdateProgress | null) => void

/**
 * One attempt to update. Each has its own object, so that a cancelled download that ends late doesn't affect the next
 * attempt.
 */
interface Run {
  isCancelled: boolean
  isRestarting?: boolean
}

/**
 * Updates the app's web code without a new installation. Automatic updates are applied at the next start. Only if the
 * user has requested the update, the app restarts at once.
 */
export class HotUpdater {
  /** True if the last check has failed, so it isn't known whether there is an update. */
  hasCheckFailed = false
  private progressCallback: ProgressCallback | null = null
  private pendingVersionInfo: HotUpdateManifest | null = null
  private run: Run | null = null

  /** Whether an update is running. Also true while the user is being asked about it. */
  get isUpdating(): boolean {
    return this.run !== null
  }

  setProgressCallback(callback: ProgressCallback): void {
    this.progressCallback = callback
  }

  notify(state: HotUpdateProgress | null): void {
    appLogger.info('[HotUpdate] notify', { status: state?.status, progress: state?.progress })
    this.progressCallback?.(state)
  }

  /** Downloads a newer bundle in the background. Always returns false, because the app isn't restarted. */
  async performHotUpdate(): Promise<false> {
    if (this.run) {
      appLogger.info('[HotUpdate] Already updating')
      return false
    }
    const run = this.begin()
    try {
      const manifest = await this.checkUpdate()
      if (manifest && !run.isCancelled) {
        appLogger.info('[HotUpdate] Auto download', { version: manifest.version })
        const { id } = await downloadBundleWithWatchdog(manifest)
        if (!run.isCancelled) await this.applyLater(id, manifest)
      }
    } catch (failure) {
      appLogger.error('[HotUpdate] Auto update failed', { error: failureText(failure) })
    }
    this.end(run)
    return false
  }

  /** Returns true if there is an update and the user is being asked about it. */
  async performManualCheck(): Promise<boolean> {
    if (this.run) {
      appLogger.info('[HotUpdate] Already updating, skip manual')
      return false
    }
    const run = this.begin()
    const manifest = await this.checkUpdate()
    if (!manifest || run.isCancelled) {
      this.end(run)
      return false
    }
    this.pendingVersionInfo = manifest
    this.notify({
      status: 'confirming',
      progress: 0,
      message: `发现新版本 ${manifest.version}`,
      versionInfo: manifest,
    })
    return true
  }

  confirmUpdate(): void {
    appLogger.info('[HotUpdate] confirmUpdate called')
    if (this.pendingVersionInfo) void this.startDownload(this.pendingVersionInfo)
  }

  /** The user skips this version: it is neither offered again nor applied automatically. Later versions are offered. */
  async dismissConfirm(): Promise<void> {
    const offered = this.pendingVersionInfo
    this.dismissResult()
    if (!offered) return
    await this.skipVersion(offered.version)
    if (readWaitingBundle()?.checksum === offered.checksum) keepWaitingBundle(null)
  }

  /** Cancels the update, unless the app is already restarting. A running download may continue, but has no effect. */
  cancel(): void {
    if (this.run?.isRestarting) return
    if (this.run) this.run.isCancelled = true
    this.run = null
    this.pendingVersionInfo = null
    this.notify({ status: 'cancelled', progress: 0, message: '已取消' })
  }

  dismissResult(): void {
    this.run = null
    this.pendingVersionInfo = null
    this.notify(null)
  }

  /**
   * The version that was applied by the last update, if it is really running now. Returned only once after each update.
   */
  async applyPendingUpdate(): Promise<string | null> {
    const applied = keyValueStore.read(APPLIED_VERSION)
    keyValueStore.remove(APPLIED_VERSION)
    if (!applied) return null
    const active = await this.getActiveBundleVersion()
    if (active && active !== applied) {
      appLogger.warn('[HotUpdate] Applied version mismatch', { applied, active })
      return null
    }
    appLogger.info('[HotUpdate] Applied bundle confirmed', { applied })
    return applied
  }

  /** Null if there is no update or the check has failed. */
  async checkUpdate(): Promise<HotUpdateManifest | null> {
    this.hasCheckFailed = false
    appLogger.info('[HotUpdate] Checking for updates...')
    try {
      const current = await this.getCurrentVersion()
      const request = `${CHECK_PATH}?version=${current}`
      appLogger.info('[HotUpdate] Request', { version: current, url: request })
      const offered = (await askUpdateServer(request)) as Partial<HotUpdateManifest> | null
      if (!offered) {
        appLogger.info('[HotUpdate] No update available')
        return null
      }
      const { version, url = '', checksum, message } = offered
      appLogger.info('[HotUpdate] Server version', { version })
      if (!version) return null
      if (!checksum) throw new Error('更新包缺少校验值')
      requireSecureAddress(url)
      if ((await this.getSkippedVersion()) === version) {
        appLogger.info('[HotUpdate] Version was skipped', { version })
        return null
      }
      return { version, url, checksum, message: typeof message === 'string' ? message : undefined }
    } catch (failure) {
      this.hasCheckFailed = true
      appLogger.error('[HotUpdate] Check update failed', { error: failureText(failure) })
      return null
    }
  }

  async skipVersion(version: string): Promise<void> {
    await writeUpdatePreference(SKIPPED_VERSION, version)
    appLogger.info('[HotUpdate] Skipped version', { version })
  }

  getSkippedVersion = (): Promise<string | null> => readUpdatePreference(SKIPPED_VERSION)

  getCurrentVersion = (): Promise<string> => getAppVersion()

  async getActiveBundleVersion(): Promise<string | null> {
    return (await readActiveBundle('[HotUpdate] Read active bundle version failed'))?.version ?? null
  }

  async reloadApp(): Promise<void> {
    appLogger.info('[HotUpdate] Reloading app')
    try {
      await nativePlugins.liveUpdate.reload()
    } catch (failure) {
      appLogger.error('[HotUpdate] Reload failed', { error: failureText(failure) })
      this.notify({ status: 'error', progress: 0, message: '重启失败，请手动关闭后重新打开 App' })
    }
  }

  reloadWebView(): void {
    appLogger.warn('[HotUpdate] Reloading WebView directly')
    window.location.reload()
  }

  private begin(): Run {
    return (this.run = { isCancelled: false })
  }

  private end(run: Run): void {
    if (this.run === run) this.run = null
  }

  private async startDownload(manifest: HotUpdateManifest): Promise<void> {
    const run = this.run ?? this.begin()
    await this.downloadAndApply(manifest, run)
    this.end(run)
  }

  private async downloadAndApply(manifest: HotUpdateManifest, run: Run): Promise<void> {
    const tell = (status: HotUpdateProgress['status'], progress: number, message: string) => {
      if (!run.isCancelled) this.notify({ status, progress, message })
    }
    tell('downloading', 0, '下载更新包...')
    let bundleId: string
    try {
      bundleId = await this.fetchBundle(manifest, (percent) =>
        tell('downloading', percent, `下载更新包... ${percent}%`),
      )
    } catch (failure) {
      if (run.isCancelled) return
      this.pendingVersionInfo = null
      appLogger.error('[HotUpdate] Download failed', { error: failureText(failure) })
      tell('error', 0, `更新失败: ${messageOf(failure, '请稍后重试')}`)
      return
    }
    if (run.isCancelled) return

    this.pendingVersionInfo = null
    run.isRestarting = true
    keepWaitingBundle(null)
    tell('extracting', 100, '下载完成，正在重启应用…')
    keyValueStore.write(APPLIED_VERSION, manifest.version)
    appLogger.info('[HotUpdate] Reloading app to apply bundle', { bundleId })
    const outcome = await activateBundle(bundleId, this, () =>
      tell('extracting', 100, '正在重启应用，首次加载较慢，请稍候…'),
    )
    appLogger.error('[HotUpdate] Apply finished without restart', { outcome })
    tell('error', ...STILL_RUNNING[outcome])
  }

  /** Returns the id of the downloaded bundle. The automatic check at the start may already have downloaded it. */
  private async fetchBundle(manifest: HotUpdateManifest, onProgress: (percent: number) => void): Promise<string> {
    const waiting = readWaitingBundle()
    if (waiting?.checksum === manifest.checksum) return waiting.id
    return (await downloadBundleWithWatchdog(manifest, onProgress)).id
  }

  private async applyLater(id: string, { version, checksum }: HotUpdateManifest): Promise<void> {
    keepWaitingBundle({ id, version, checksum, replaces: await this.getCurrentVersion() })
    appLogger.info('[HotUpdate] Bundle waits for the next start', { id, version })
  }
}

export const HotUpdateService = new HotUpdater()
