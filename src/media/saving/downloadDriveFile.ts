import { fetchFile } from '@/core/http/fetchFile'
import { getStoredToken } from '@/core/http/httpCore'
import { pathSegment } from '@/core/http/pathSegment'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { API_BASE_URL } from '@/core/platform/apiHost'
import { isNativeApp } from '@/core/platform/platform'
import { downloadBlob } from './downloadBlob'
import { fileExtensionOf } from './fileNames'
import { downloadRemoteFileToDevice, type FileAddress, type SaveTarget } from './saveToDevice'

interface DriveDownload {
  id?: string
  /** The file's URL in the object store. */
  url: string
  filename: string
  isVault?: boolean
  fallbackExtension?: string
}

interface Channel extends FileAddress {
  via: 'backend' | 'url'
}

/** The URL of a stored file on the app's server, and the login header. The object store must never get this header. */
export function storedFileAddress(id: string): FileAddress {
  const token = getStoredToken()
  return {
    url: new URL(`${API_BASE_URL}/upload/${pathSegment(id)}/content`, window.location.href).href,
    headers: token ? { Authorization: `Bearer ${token}` } : undefined,
  }
}

function channelsOf({ id, url, isVault }: DriveDownload): Channel[] {
  const channels: Channel[] = []
  if (id && !isVault) channels.push({ via: 'backend', ...storedFileAddress(id) })
  if (url) channels.push({ via: 'url', url })
  return channels
}

/** Saves a stored file on the user's device: by way of the app's server or, if that fails, from the object store. */
export async function downloadDriveFile(file: DriveDownload): Promise<SaveTarget> {
  const save = isNativeApp() ? saveOnPhone : saveInBrowser
  let last: unknown
  for (const channel of channelsOf(file))
    try {
      const target = await save(channel, file)
      appLogger.info('[Drive] 下载文件', { id: file.id, via: channel.via, target })
      return target
    } catch (failure) {
      last = failure
      appLogger.warn('[Drive] 下载通道失败，尝试下一条', { id: file.id, error: failureText(failure) })
    }
  throw last instanceof Error ? last : new Error('下载失败')
}

function saveOnPhone({ url, headers }: Channel, file: DriveDownload): Promise<SaveTarget> {
  const { filename, fallbackExtension = 'bin' } = file
  const extension = fileExtensionOf(file.url) || fallbackExtension
  const name = fileExtensionOf(filename) ? filename : `${filename}.${extension}`
  return downloadRemoteFileToDevice(url, name, { headers })
}

async function saveInBrowser({ url, headers }: Channel, { filename }: DriveDownload): Promise<SaveTarget> {
  const answer = await fetchFile(url, headers)
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  downloadBlob(await answer.blob(), filename)
  return 'browser'
}
