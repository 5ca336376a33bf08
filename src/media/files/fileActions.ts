import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'
import { AiApi } from '@/services/AiApi'
import { APK_SHARE_BLOCKED_MESSAGE, hasApkExtension, isApkMimeType } from '@/shell/pane/installerPackages'
import { downloadBlob } from '../saving/downloadBlob'
import { storedFileAddress } from '../saving/downloadDriveFile'
import {
  cachedFileUri,
  fetchIntoCache,
  saveToDocuments,
  writeIntoCache,
  type FileAddress,
} from '../saving/saveToDevice'
import { encodeUriLastSegment, safeApkCacheName, sanitizeFileName } from './deviceFileNames'

/**
 * Saves files on the device, or opens them in other apps. Failures are shown in a toast, except by
 * `shareWithAppChooser`, which rejects.
 */

export const isAndroidNative = (): boolean => isNativeApp() && getPlatformName() === 'android'

async function attempt(log: string, apology: string, act: () => Promise<unknown>): Promise<void> {
  try {
    await act()
  } catch (failure) {
    appLogger.error(`[FileMessage] ${log}`, { error: failureText(failure) })
    toast.error(apology)
  }
}

const underWay = new Map<string, Promise<void>>()

/** A second press during a download doesn't start another one. */
export function downloadFileMessage(fileId: string, name: string): Promise<void> {
  const download = underWay.get(fileId) ?? fetchAndSave(fileId, name).finally(() => underWay.delete(fileId))
  underWay.set(fileId, download)
  return download
}

/** On a phone the file is downloaded directly to the disk, because a large one would not fit into the page's memory. */
const fetchAndSave = (fileId: string, name: string): Promise<void> =>
  attempt('download failed', '下载失败，请重试', async () => {
    if (isNativeApp()) {
      await saveToDocuments(sanitizeFileName(name), (path) => fetchIntoCache(storedFileAddress(fileId), path))
      toast.success('文件已保存到本地')
    } else saveInBrowser(await AiApi.getFileContent(fileId), name)
  })

/** Saves a file that was extracted from an archive and has no id on the server. */
export const saveExtractedFile = (content: Blob, name: string): Promise<void> =>
  attempt('download failed', '下载失败，请重试', async () => {
    if (isNativeApp()) {
      await saveToDocuments(sanitizeFileName(name), (path) => writeIntoCache(content, path))
      toast.success('文件已保存到本地')
    } else saveInBrowser(content, name)
  })

function saveInBrowser(content: Blob, name: string): void {
  downloadBlob(content, name || 'file')
  toast.success('文件已下载')
}

export const openFileMessageExternally = (fileId: string, name: string): Promise<void> =>
  attempt('open with external app failed', '打开失败，请重试', async () => {
    if (hasApkExtension(name)) toast.error(APK_SHARE_BLOCKED_MESSAGE)
    else if (isNativeApp()) await openOnPhone(storedFileAddress(fileId), name)
    else await handOver(await AiApi.getFileContent(fileId), name)
  })

async function openOnPhone(file: FileAddress, name: string): Promise<void> {
  if (isApkMimeType(await readType(file))) toast.error(APK_SHARE_BLOCKED_MESSAGE)
  else await offerToApps(await fetchFromServer(file, sanitizeFileName(name)), name)
}

/** Reads the file's type from the response headers, without downloading the file. */
async function readType({ url, headers }: FileAddress): Promise<string | null> {
  const answer = await fetch(url, { headers })
  void answer.body?.cancel()
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  return answer.headers.get('Content-Type')
}

/** Opens a file that was extracted from an archive and has no id on the server. */
export const openBlobExternally = (content: Blob, name: string): Promise<void> =>
  attempt('open zip entry with external app failed', '打开失败，请重试', () => handOver(content, name))

async function handOver(content: Blob, name: string): Promise<void> {
  if (hasApkExtension(name) || isApkMimeType(content.type)) toast.error(APK_SHARE_BLOCKED_MESSAGE)
  else if (isNativeApp()) await shareWithAppChooser(content, name)
  else saveInBrowser(content, name)
}

async function fetchFromServer(file: FileAddress, path: string): Promise<string> {
  await fetchIntoCache(file, path)
  return cachedFileUri(path)
}

export async function shareWithAppChooser(content: Blob, name: string): Promise<void> {
  const path = sanitizeFileName(name)
  await writeIntoCache(content, path)
  await offerToApps(await cachedFileUri(path), name)
}

async function offerToApps(uri: string, name: string): Promise<void> {
  try {
    await nativePlugins.share.share({
      title: name,
      dialogTitle: '选择打开方式',
      files: [isAndroidNative() ? encodeUriLastSegment(uri) : uri],
    })
  } catch (failure) {
    // The user has closed the system's share sheet: this is not an error.
    if (!/cancel/i.test(failureText(failure))) throw failure
  }
}

export async function installApkFromFileMessage(fileId: string, name: string): Promise<void> {
  if (!isAndroidNative()) return downloadFileMessage(fileId, name)
  return attempt('install apk failed', '安装失败，请重试', async () => {
    const { apkInstaller } = nativePlugins
    if (!(await apkInstaller.canInstallUnknownApps()).allowed) {
      toast.error('请先允许「岚汐记」安装未知应用')
      await apkInstaller.openInstallSettings()
      return
    }
    const uri = await fetchFromServer(storedFileAddress(fileId), `apk-install/${safeApkCacheName(name)}`)
    await apkInstaller.installApk({ filePath: uri.replace(/^file:\/\//, '') })
  })
}
