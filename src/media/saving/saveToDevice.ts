import { Directory } from '@capacitor/filesystem'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { blobToBase64 } from '@/core/text/base64'
import { downloadBlob } from './downloadBlob'
import { mimeTypeOfName, nameWithExtension, safeFileName, savedKindOf } from './fileNames'

/** Where a file went: the photo library, the app's documents, or the browser's downloads. */
export type SaveTarget = 'gallery' | 'documents' | 'browser'

const CONNECT_TIMEOUT_MS = 30_000
const READ_TIMEOUT_MS = 600_000

const cacheName = (name: string): string => `${Date.now()}_${Math.random().toString(36).slice(2, 8)}_${name}`

export interface FileAddress {
  url: string
  headers?: Record<string, string>
}

/** Fetches a file into the app's cache on the phone, without its bytes passing through the page. */
export async function fetchIntoCache({ url, headers }: FileAddress, path: string): Promise<void> {
  await nativePlugins.filesystem.downloadFile({
    url,
    headers,
    path,
    directory: Directory.Cache,
    recursive: true,
    connectTimeout: CONNECT_TIMEOUT_MS,
    readTimeout: READ_TIMEOUT_MS,
  })
}

/** Downloads a file on a phone and saves it in the photo library or in the app's documents. */
export const downloadRemoteFileToDevice = (
  url: string,
  filename: string,
  { headers, mimeType }: { headers?: Record<string, string>; mimeType?: string } = {},
): Promise<SaveTarget> =>
  throughCache(
    'downloadRemoteFileToDevice',
    filename,
    (path) => fetchIntoCache({ url, headers }, path),
    toLibraryOrDocuments(mimeType),
  )

/** Saves a file in the app's documents, even if it is a picture. `fill` writes it to a path in the app's cache. */
export const saveToDocuments = (filename: string, fill: (path: string) => Promise<void>): Promise<SaveTarget> =>
  throughCache('saveToDocuments', filename, fill, copyToDocuments)

export async function writeIntoCache(data: Blob, path: string): Promise<void> {
  const { filesystem } = nativePlugins
  await filesystem.writeFile({ path, directory: Directory.Cache, data: await blobToBase64(data), recursive: true })
}

/** The URI by which other apps and plug-ins open a file of the app's cache. */
export const cachedFileUri = async (path: string): Promise<string> =>
  (await nativePlugins.filesystem.getUri({ path, directory: Directory.Cache })).uri

const saveBlobToDevice = (data: Blob, filename: string, mimeType: string): Promise<SaveTarget> =>
  throughCache('saveBlobToDevice', filename, (path) => writeIntoCache(data, path), toLibraryOrDocuments(mimeType))

/** Saves data that exists only in this page, such as a decrypted file. */
export async function saveDecryptedFile(data: Blob, filename?: string, mimeType = data.type): Promise<SaveTarget> {
  const name = nameWithExtension(filename ?? '', mimeType)
  if (isNativeApp()) {
    const target = await saveBlobToDevice(data, name, mimeType)
    appLogger.info('[Download] 保存解密后的文件', { target })
    return target
  }
  downloadBlob(data, name)
  appLogger.info('[Download] 下载解密后的文件')
  return 'browser'
}

async function throughCache(
  caller: string,
  filename: string,
  fill: (path: string) => Promise<void>,
  place: (path: string, name: string) => Promise<SaveTarget>,
): Promise<SaveTarget> {
  if (!isNativeApp()) throw new Error(`${caller} 仅支持原生环境`)
  const name = safeFileName(filename)
  const path = cacheName(name)
  try {
    await fill(path)
    return await place(path, name)
  } finally {
    await nativePlugins.filesystem.deleteFile({ path, directory: Directory.Cache }).catch(() => undefined)
  }
}

const toLibraryOrDocuments =
  (mimeType?: string) =>
  async (path: string, name: string): Promise<SaveTarget> =>
    (await moveToLibrary(path, name, mimeType)) ? 'gallery' : copyToDocuments(path, name)

async function moveToLibrary(path: string, fileName: string, mimeType = ''): Promise<boolean> {
  const type = savedKindOf(fileName, mimeType)
  if (type === 'file') return false
  try {
    await nativePlugins.mediaSaver.saveMedia({
      filePath: await cachedFileUri(path),
      fileName,
      mimeType: mimeType || mimeTypeOfName(fileName),
      type,
    })
    return true
  } catch (failure) {
    appLogger.warn('[MediaSaver] 保存到相册失败，回退到本地文件', { error: failureText(failure) })
    return false
  }
}

/**
 * Copies a file into the app's documents. An earlier file of the same name is deleted only when the copy is complete.
 * Otherwise the user would lose it if the disk is full.
 */
async function copyToDocuments(from: string, name: string): Promise<SaveTarget> {
  const { filesystem } = nativePlugins
  const directory = Directory.Documents
  const path = cacheName(name)
  await filesystem.copy({ from, directory: Directory.Cache, to: path, toDirectory: directory })
  await filesystem.deleteFile({ path: name, directory }).catch(() => undefined)
  await filesystem.rename({ from: path, to: name, directory, toDirectory: directory })
  return 'documents'
}
