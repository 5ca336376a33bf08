/**
 * Access to the files of the unlocked private space. Decrypted names and pictures are only kept in memory, until the
 * space is locked.
 */
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { followPrivateFiles } from '@/media/private/vaultFiles'
import { downloadVaultContent, downloadVaultThumbnail } from '../api/PresignedUploader'
import { VaultApi } from '../api/VaultApi'
import type { VaultFile, VaultFileListPage, VaultFolderListing } from '../api/VaultFile'
import { cipherInWorker } from '../cipher/cipherInWorker'
import { decryptVaultJson, decryptVaultString, openFileKey } from '../cipher/vaultText'
import { requireVaultMasterCryptoKey } from '../keys/VaultMasterKeyHolder'
import { DecryptedObjects, type VaultObjectKind } from './DecryptedObjects'
import type { VaultFileMeta } from './VaultFileMeta'

const THUMBNAILS_AT_ONCE = 4

const objects = new DecryptedObjects()
/** The files as the server has listed them, with their keys still encrypted. */
const listed = new Map<string, VaultFile>()
/** How often the space was locked. If it is locked while files are being loaded, they must not be returned. */
let lockCount = 0

window.addEventListener('vault:locked', () => {
  lockCount += 1
  objects.clear()
  listed.clear()
})

async function unlessLocked<T>(work: () => Promise<T>): Promise<T> {
  const before = lockCount
  const result = await work()
  if (before !== lockCount) throw new Error('隐私空间未解锁或密钥已清除，请重新解锁')
  return result
}

/** Returns the file with its decrypted details, in the same fields that an unencrypted file has. */
async function readable(file: VaultFile, isCompanion = false): Promise<VaultFile> {
  const livePhotoVideo = file.livePhotoVideo && (await readable(file.livePhotoVideo, true))
  if (!file.encVersion || !file.encMeta) return { ...file, livePhotoVideo }
  const key = requireVaultMasterCryptoKey()
  try {
    const meta = await decryptVaultJson<VaultFileMeta>(file.encMeta, key)
    return {
      ...file,
      ...meta,
      filename: meta.filename || (isCompanion ? '实况视频' : '已加密文件'),
      mimeType: meta.mimeType || (isCompanion ? 'video/quicktime' : 'application/octet-stream'),
      size: meta.size ?? file.size,
      livePhotoVideo,
    }
  } catch (failure) {
    const text = isCompanion ? '解密实况视频元数据失败' : '解密文件元数据失败'
    appLogger.warn(`[VaultMedia] ${text}`, { fileId: file.id, error: failureText(failure) })
    return { ...file, livePhotoVideo }
  }
}

function remember(file: VaultFile): void {
  listed.set(file.id, file)
  if (file.livePhotoVideo) remember(file.livePhotoVideo)
}

async function readFolderName<Folder extends { id: string; name: string; encrypted?: boolean }>(
  folder: Folder,
  key: CryptoKey,
): Promise<Folder> {
  if (!folder.encrypted) return folder
  try {
    return { ...folder, name: await decryptVaultString(folder.name, key) }
  } catch (failure) {
    appLogger.warn('[VaultMedia] 解密目录名失败', { folderId: folder.id, error: failureText(failure) })
    return { ...folder, name: '已加密文件夹' }
  }
}

async function decryptVaultObject(fileId: string, kind: VaultObjectKind): Promise<Blob> {
  const masterKey = requireVaultMasterCryptoKey()
  const file = listed.get(fileId)
  const wrapped = kind === 'content' ? file?.encFileKey : file?.encThumbKey
  if (!wrapped) throw new Error(kind === 'content' ? '缺少文件密钥，请重新加载隐私空间' : '缺少缩略图密钥')
  const container = await (kind === 'content' ? downloadVaultContent : downloadVaultThumbnail)(fileId)
  const key = await openFileKey(wrapped, masterKey)
  const mimeType = kind === 'content' ? file!.mimeType : 'image/jpeg'
  const plain = await cipherInWorker({ kind: 'decrypt', file: container, key, mimeType })
  // An empty container has no chunks to verify, so the size is compared. Otherwise someone with access to the storage
  // could replace any file with an empty one.
  if (kind === 'content' && plain.size !== file!.size) throw new Error('密文容器长度不一致')
  return plain
}

const getVaultObjectUrl = (file: VaultFile, kind: VaultObjectKind = 'content'): Promise<string> =>
  unlessLocked(() => objects.urlOf(file.id, kind, () => unlessLocked(() => decryptVaultObject(file.id, kind))))

/** The picture for a list, or an empty string if there is none. */
async function thumbnailUrl(file: VaultFile): Promise<string> {
  if (!file.encVersion) return file.thumbnailUrl ?? ''
  if (!file.encThumbKey && file.type !== 'image') return ''
  try {
    return await getVaultObjectUrl(file, file.encThumbKey ? 'thumbnail' : 'content')
  } catch (failure) {
    appLogger.warn('[VaultMedia] 缩略图解密失败', { fileId: file.id, error: failureText(failure) })
    return ''
  }
}

export const VaultMediaService = {
  listFiles: (list: Parameters<typeof VaultApi.listVaultFiles>[0]): Promise<VaultFileListPage> =>
    unlessLocked(async () => {
      const page = await VaultApi.listVaultFiles(list)
      const files = await Promise.all(page.files.map((file) => readable(file)))
      files.forEach(remember)
      followPrivateFiles(files.flatMap(({ id, livePhotoVideo }) => [id, livePhotoVideo?.id ?? '']))
      return { ...page, files }
    }),

  listFolders: (parentId: string | null): Promise<VaultFolderListing> =>
    unlessLocked(async () => {
      const listing = await VaultApi.listVaultFolders(parentId)
      const key = requireVaultMasterCryptoKey()
      const [folders, breadcrumb] = await Promise.all([
        Promise.all(listing.folders.map((folder) => readFolderName(folder, key))),
        Promise.all(listing.breadcrumb.map((folder) => readFolderName(folder, key))),
      ])
      return { ...listing, folders, breadcrumb }
    }),

  /** Adds the URL of the decrypted thumbnail to each file. */
  async withThumbnails(files: readonly VaultFile[]): Promise<VaultFile[]> {
    const shown = [...files]
    let next = 0
    const work = async () => {
      while (next < files.length) {
        const at = next++
        shown[at] = { ...files[at]!, thumbnailUrl: await thumbnailUrl(files[at]!) }
      }
    }
    await Promise.all(Array.from({ length: THUMBNAILS_AT_ONCE }, work))
    return shown
  },

  /** The URL is valid until the space is locked. It may also be revoked earlier, after many other files were opened. */
  addressOf: async (fileId: string): Promise<string> => {
    const file = listed.get(fileId)
    if (!file) throw new Error('缺少文件密钥，请重新加载隐私空间')
    if (file.encVersion) return getVaultObjectUrl(file)
    if (!file.url) throw new Error('文件地址缺失，请重新加载隐私空间')
    return file.url
  },

  async fetchBlob(fileId: string): Promise<Blob> {
    const answer = await fetch(await VaultMediaService.addressOf(fileId))
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
    return answer.blob()
  },

  /** Call this for files that have left the space. */
  forget: (fileIds: readonly string[]): void => {
    objects.drop(fileIds)
    fileIds.forEach((id) => listed.delete(id))
  },

  /**
   * Updates a file that has just been encrypted: its old URL is invalid. The lists are only reloaded when all files are
   * encrypted, which can take hours.
   */
  noteEncrypted(fileId: string, keys: Pick<VaultFile, 'encFileKey' | 'encThumbKey'>): void {
    const file = listed.get(fileId)
    // Changes the object instead of replacing it, because the `livePhotoVideo` of a picture is the same object.
    if (file) Object.assign(file, { encVersion: 1, ...keys })
  },

  /** The file with all details, as it was last listed. */
  find: (fileId: string): VaultFile | undefined => listed.get(fileId),
}
