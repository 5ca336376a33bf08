import { createSafeObjectUrl } from '@/core/device/createSafeObjectUrl'
import { appLogger } from '@/core/log/appLogger'
import { generateLocalId } from '@/core/storage/localIds'
import { getDataOwner } from '../currentUser'
import { db, type FileCacheRecord } from '../db'
import { getDeviceFiles } from './deviceFiles'

/** Smaller files are stored in the database, larger ones in the device's file system if it has one. */
export const SIZE_THRESHOLD = 102_400

const EXTENSIONS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'audio/mp4': 'm4a',
  'audio/mpeg': 'mp3',
  'audio/webm': 'webm',
  'audio/wav': 'wav',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'video/webm': 'webm',
  'video/x-msvideo': 'avi',
}

export const getExtension = (mimeType: string): string => EXTENSIONS[mimeType] ?? 'bin'

export type SaveFileResult = Pick<FileCacheRecord, 'id' | 'storageType' | 'localPath'>

export type FileDetails = Pick<FileCacheRecord, 'fileName' | 'sourcePath' | 'variant' | 'fileId'>

export interface StorageInfo {
  total: number
  byType: Record<string, number>
  synced: number
  pending: number
}

const devicePath = ({ type, fileName }: Pick<FileCacheRecord, 'type' | 'fileName'>): string => `${type}s/${fileName}`

/** Stores photos, recordings and other files on this device. Each file has a row in `fileCache`. */
export class DeviceFileStore {
  /**
   * Ids of files that are being written to the file system. They have no row yet. A clean-up deletes files without a
   * row, but not these.
   */
  protected readonly beingSaved = new Set<string>()

  saveFile(bytes: Blob, type: string, id = generateLocalId()): Promise<SaveFileResult> {
    return this.save(id, bytes, type, { fileName: `${id}.${getExtension(bytes.type)}` })
  }

  protected save(id: string, bytes: Blob, type: string, details: FileDetails): Promise<SaveFileResult> {
    return bytes.size < SIZE_THRESHOLD
      ? this.saveToRow(id, bytes, type, details)
      : this.saveToFileSystem(id, bytes, type, details)
  }

  async saveToRow(id: string, bytes: Blob, type: string, details: FileDetails): Promise<SaveFileResult> {
    const row = { id, userId: getDataOwner(), type, ...details, storageType: 'database', blob: bytes } as const
    await db.fileCache.add({ ...row, size: bytes.size, mimeType: bytes.type, createdAt: new Date() })
    return { id, storageType: 'database' }
  }

  async saveToFileSystem(id: string, bytes: Blob, type: string, details: FileDetails): Promise<SaveFileResult> {
    const files = getDeviceFiles()
    if (!files) return this.saveToRow(id, bytes, type, details)
    const path = devicePath({ type, fileName: details.fileName })
    const userId = getDataOwner()
    const localPath = `${await files.basePath()}/${path}`
    this.beingSaved.add(id)
    try {
      await files.write(path, bytes)
      const row = { id, userId, type, ...details, storageType: 'filesystem', localPath } as const
      await db.fileCache.add({ ...row, size: bytes.size, mimeType: bytes.type, createdAt: new Date() })
    } finally {
      this.beingSaved.delete(id)
    }
    return { id, storageType: 'filesystem', localPath }
  }

  /** Null if the row or its file is missing. */
  async getFile(id: string): Promise<Blob | null> {
    const row = await db.fileCache.get(id)
    if (!row) return null
    return row.storageType === 'filesystem' ? this.readFromFileSystem(row) : (row.blob ?? null)
  }

  async readFromFileSystem(row: FileCacheRecord): Promise<Blob | null> {
    try {
      const bytes = await getDeviceFiles()?.read(devicePath(row))
      return bytes ? new Blob([bytes], { type: row.mimeType }) : null
    } catch (error) {
      appLogger.error('[FileStorage] Failed to read file from filesystem', { error: String(error) })
      return null
    }
  }

  /**
   * For a file in the database, this creates an object URL, which the caller must revoke. A file in the file system has
   * a permanent URL.
   */
  async getLocalUrl(id: string): Promise<string | null> {
    const row = await db.fileCache.get(id)
    return row ? this.urlOfRow(row) : null
  }

  protected async urlOfRow(row: FileCacheRecord): Promise<string | null> {
    if (row.storageType !== 'filesystem') return row.blob ? createSafeObjectUrl(row.blob) : null
    return (await getDeviceFiles()?.urlOf(devicePath(row))) ?? null
  }

  async markSynced(id: string, cloudId: string, cloudUrl: string): Promise<void> {
    await db.fileCache.update(id, { cloudId, cloudUrl, syncedAt: new Date() })
  }

  deleteFile = async (id: string): Promise<void> => {
    const row = await db.fileCache.get(id)
    if (!row) return
    if (row.storageType === 'filesystem') {
      try {
        await getDeviceFiles()?.remove(devicePath(row))
      } catch (failure) {
        const error = String(failure)
        const details = { fileId: id, path: row.localPath ?? row.fileName, error }
        appLogger[error.includes('does not exist') ? 'debug' : 'error']('[FileStorage] 删除本地文件失败', details)
      }
    }
    await db.fileCache.delete(id)
  }

  /** Deletes local files that were uploaded more than `days` days ago. Files that are not uploaded yet stay. */
  async cleanupSyncedFiles(days = 7): Promise<number> {
    const cutoff = new Date()
    cutoff.setDate(cutoff.getDate() - days)
    const ids = await db.fileCache.where('syncedAt').below(cutoff).primaryKeys()
    for (const id of ids) await this.deleteFile(id)
    return ids.length
  }

  async getStorageInfo(): Promise<StorageInfo> {
    const info: StorageInfo = { total: 0, byType: { image: 0, audio: 0, video: 0, file: 0 }, synced: 0, pending: 0 }
    await db.fileCache.each(({ type, size, syncedAt }) => {
      info.total += size
      info.byType[type] = (info.byType[type] ?? 0) + size
      info[syncedAt ? 'synced' : 'pending'] += size
    })
    return info
  }

  getStorageBasePath = async (): Promise<string> => (await getDeviceFiles()?.basePath()) ?? ''
}
