import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { messageOf } from '@/core/text/messageOf'
import { askUpdateServer, requireSecureAddress } from './askUpdateServer'

const SKIPPED_VERSION = 'apk_update_skipped_version'

/** The package that the server has for this phone. */
interface ApkUpdateManifest {
  required?: boolean
  versionName: string
  versionCode: number
  nativeCapability?: number
  url: string
  size?: number | string
  updateContent?: unknown
}

export interface ApkVersionInfo {
  versionName: string
  versionCode: number
  nativeCapability?: number
  downloadUrl: string
  /** In bytes, 0 when unknown. */
  fileSize: number
  updateContent: string[]
}

export interface ApkUpdateProgress {
  status: 'confirming' | 'need_permission' | 'downloading' | 'installing' | 'done' | 'error'
  message: string
  versionInfo?: ApkVersionInfo
  filePath?: string
}

type ProgressCallback = (state: ApkUpdateProgress | null) => void

/**
 * Updates the installed Android app if it lacks native functions that the web code needs. Web code can't check the
 * signature of the downloaded package, so the native plug-in has to do it.
 */
export class ApkUpdater {
  /** True if the last check has failed, so it isn't known whether there is an update. */
  hasCheckFailed = false
  /** Whether an update is running. Also true while the user is being asked about it. */
  isUpdating = false
  private progressCallback: ProgressCallback | null = null
  private pendingVersionInfo: ApkVersionInfo | null = null
  private isDownloading = false

  setProgressCallback(callback: ProgressCallback): void {
    this.progressCallback = callback
  }

  notify(state: ApkUpdateProgress | null): void {
    this.progressCallback?.(state)
  }

  /** Returns true if there is an update and the user is being asked about it. */
  async checkAndPrompt(): Promise<boolean> {
    if (this.isUpdating) return false
    const versionInfo = await this.checkUpdate()
    // An automatic and a manual check may have been running at the same time. Only one of them asks the user.
    if (!versionInfo || this.isUpdating) return false
    this.pendingVersionInfo = versionInfo
    this.isUpdating = true
    this.notify({ status: 'confirming', message: `发现新版本 ${versionInfo.versionName}`, versionInfo })
    return true
  }

  /** Null if there is no update or the check has failed. */
  async checkUpdate(): Promise<ApkVersionInfo | null> {
    this.hasCheckFailed = false
    if (!isNativeApp() || getPlatformName() !== 'android') return null
    try {
      const installed = await nativePlugins.apkInstaller.getNativeVersionInfo()
      const query = new URLSearchParams({
        nativeCapability: String(installed.nativeCapability),
        apkVersionName: String(installed.versionName),
      })
      const answer = (await askUpdateServer(`/app/update-manifest?${query}`)) as { android?: ApkUpdateManifest } | null
      const offered = answer?.android
      if (offered?.required !== true) {
        appLogger.info('[ApkUpdate] No APK update required', { nativeCapability: installed.nativeCapability })
        return null
      }
      const skipped = this.getSkippedVersionCode()
      if (skipped !== null && skipped >= offered.versionCode) {
        appLogger.info('[ApkUpdate] Version skipped', { skipped, offered: offered.versionCode })
        return null
      }
      return toVersionInfo(offered)
    } catch (failure) {
      this.hasCheckFailed = true
      appLogger.warn('[ApkUpdate] Check failed', { error: failureText(failure) })
      return null
    }
  }

  async confirmUpdate(): Promise<void> {
    try {
      await this.downloadIfAllowed('需要开启「安装未知应用」权限')
    } catch (failure) {
      appLogger.error('[ApkUpdate] confirmUpdate failed', { error: failureText(failure) })
      this.notify({ status: 'error', message: '更新失败，请稍后重试' })
      this.isUpdating = false
    }
  }

  async retryAfterPermission(): Promise<void> {
    try {
      await this.downloadIfAllowed('尚未开启「安装未知应用」权限')
    } catch (failure) {
      appLogger.error('[ApkUpdate] retryAfterPermission failed', { error: failureText(failure) })
    }
  }

  async openInstallSettings(): Promise<void> {
    try {
      await nativePlugins.apkInstaller.openInstallSettings()
    } catch (failure) {
      appLogger.error('[ApkUpdate] openInstallSettings failed', { error: failureText(failure) })
    }
  }

  /** The user does not want this version; a later one is offered again. */
  dismissAndSkip(): void {
    const offered = this.pendingVersionInfo
    if (offered) this.skipVersion(offered.nativeCapability, offered.versionCode)
    this.close()
  }

  close(): void {
    this.pendingVersionInfo = null
    this.isUpdating = false
    this.notify(null)
  }

  getSkippedVersionCode(): number | null {
    try {
      const skipped = JSON.parse(keyValueStore.read(SKIPPED_VERSION) ?? 'null') as { versionCode?: unknown } | null
      return typeof skipped?.versionCode === 'number' ? skipped.versionCode : null
    } catch {
      return null
    }
  }

  skipVersion(capability: number | undefined, versionCode: number): void {
    keyValueStore.write(SKIPPED_VERSION, JSON.stringify({ capability, versionCode }))
    if (this.getSkippedVersionCode() !== versionCode) {
      appLogger.warn('[ApkUpdate] Failed to persist skipped version', { versionCode })
    }
  }

  private async downloadIfAllowed(refusal: string): Promise<void> {
    const versionInfo = this.pendingVersionInfo
    if (!versionInfo) return
    const { allowed } = await nativePlugins.apkInstaller.canInstallUnknownApps()
    // The user may have tapped twice while the permission was being checked.
    if (this.isDownloading) return
    if (allowed) await this.startDownload(versionInfo)
    else this.notify({ status: 'need_permission', message: refusal, versionInfo })
  }

  private async startDownload(versionInfo: ApkVersionInfo): Promise<void> {
    const { versionName, downloadUrl: url, fileSize } = versionInfo
    this.isDownloading = true
    try {
      this.notify({ status: 'downloading', message: `正在下载 v${versionName}...`, versionInfo })
      const { filePath } = await nativePlugins.apkInstaller.downloadAndInstall({
        url,
        ...(fileSize > 0 && { expectedSize: fileSize }),
      })
      this.notify({ status: 'installing', message: '正在启动安装...', versionInfo, filePath })
      await nativePlugins.apkInstaller.installApk({ filePath })
      this.notify({ status: 'done', message: '请在系统安装界面完成安装', versionInfo, filePath })
    } catch (failure) {
      appLogger.error('[ApkUpdate] download/install failed', { error: failureText(failure) })
      this.notify({ status: 'error', message: `更新失败: ${messageOf(failure, '请稍后重试')}` })
    }
    this.isDownloading = false
    this.isUpdating = false
  }
}

const toVersionInfo = (offered: ApkUpdateManifest): ApkVersionInfo => ({
  versionName: offered.versionName,
  versionCode: offered.versionCode,
  nativeCapability: offered.nativeCapability,
  downloadUrl: requireSecureAddress(offered.url),
  fileSize: Number(offered.size) || 0,
  updateContent: Array.isArray(offered.updateContent) ? offered.updateContent.map(String) : [],
})

export const ApkUpdateService = new ApkUpdater()
