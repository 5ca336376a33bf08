/** The private space, in the form that the drive's tabs need. */
import { ignoreNotFound } from '@/core/http/ApiError'
import { writeOnce } from '@/core/http/writeOnce'
import type { DriveSpace } from '@/drive/files/DriveSpace'
import { driveListConfig } from '@/drive/tabs/driveSpace'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import { refreshAfter, recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { saveDecryptedFile } from '@/media/saving/saveToDevice'
import { webPageItem, type DriveCategory, type DriveItem } from '@/services/driveApi'
import { VaultApi } from '../api/VaultApi'
import type { VaultFile } from '../api/VaultFile'
import { encryptVaultString } from '../cipher/vaultText'
import { VaultMediaService } from '../files/VaultMediaService'
import { requireVaultMasterCryptoKey } from '../keys/VaultMasterKeyHolder'
import { deleteFromVault } from '../privacy/deleteFromVault'
import { moveOutOfVault } from '../privacy/moveOutOfVault'
import { retryUntilResponse } from '../transfer/retryUntilResponse'
import { vaultPages } from './vaultPages'

// Decrypted folder names are cached in memory only until the space is locked.
window.addEventListener('vault:locked', () => void invalidateLocalFirst(['vault']))

const itemOf = ({ url = '', thumbnailUrl, ...file }: VaultFile): DriveItem =>
  ({ ...file, category: file.type, url, thumbnailUrl: thumbnailUrl ?? undefined }) as unknown as DriveItem

/** The lists are never stored on the device. */
const listConfig: Pick<PagedListConfig<DriveItem>, 'domain' | 'pageSize' | 'getId' | 'renew' | 'readCopy'> = {
  ...driveListConfig,
  domain: 'vault',
  readCopy: async () => null,
}

const filesIn = (folderId: string | null, type: DriveCategory): PagedListConfig<DriveItem> => ({
  ...listConfig,
  op: type,
  fetchPage: async (page, pageSize) => {
    const answer = await VaultMediaService.listFiles({ page, pageSize, type, folderId: folderId ?? 'root' })
    const files = await VaultMediaService.withThumbnails(answer.files)
    return { items: files.map(itemOf), total: answer.total, totalPages: answer.totalPages }
  },
})

const pagesIn = (folderId: string | null): PagedListConfig<DriveItem> => ({
  ...listConfig,
  op: 'webpages',
  fetchPage: async () => {
    const items = (await vaultPages.list(folderId)).map(webPageItem)
    return { items, total: items.length, totalPages: 1 }
  },
})

const encryptName = (name: string): Promise<string> => encryptVaultString(name, requireVaultMasterCryptoKey())

const byName = new Intl.Collator('zh-CN', { numeric: true })

const folders: DriveSpace['folders'] = {
  listFolders: async (parentId) => {
    const listing = await VaultMediaService.listFolders(parentId ?? null)
    // Sorted here, because the server can't read the encrypted names.
    return { ...listing, folders: listing.folders.sort((one, other) => byName.compare(one.name, other.name)) }
  },
  createFolder: async (name, parentId = null) => {
    const encrypted = await encryptName(name)
    const create = writeOnce(
      () => VaultApi.createVaultFolder(encrypted, parentId),
      // After a lost response, looks for the folder by its decrypted name. The server can't detect a duplicate, because
      // the names are encrypted.
      async () => (await VaultMediaService.listFolders(parentId)).folders.find((folder) => folder.name === name),
    )
    return refreshAfter(create, 'vault')
  },
  renameFolder: async (id, name) => {
    const encrypted = await encryptName(name)
    return refreshAfter(
      retryUntilResponse(() => VaultApi.renameVaultFolder(id, encrypted)),
      'vault',
    )
  },
  deleteFolder: async (id) => {
    const deleting = retryUntilResponse(() => VaultApi.deleteVaultFolder(id))
    const { movedFiles = 0 } = (await refreshAfter(deleting, 'vault').catch(ignoreNotFound)) ?? {}
    return movedFiles > 0 ? `已删除文件夹，${movedFiles} 个文件已移回上级目录` : '文件夹已删除'
  },
  afterDeletion: '其中的隐私文件会被移动到上一级目录，不会删除。',
}

const common: Pick<DriveSpace, 'name' | 'isPrivate' | 'canShare' | 'listOf' | 'folders' | 'forgetFiles'> = {
  name: '隐私空间',
  isPrivate: true,
  canShare: false,
  listOf: (kind, folderId) => (kind === 'webpage' ? pagesIn(folderId) : filesIn(folderId, kind)),
  folders,
  forgetFiles: async () => recordsChanged('vault'),
}

/**
 * Reloads the lists even if the server has refused the write, because another device may have moved the file out of the
 * space.
 */
const askingAgain = <T>(write: Promise<T>): Promise<T> => write.finally(() => recordsChanged('vault'))

export const vaultSpace: DriveSpace = {
  ...common,
  addressOf: ({ id }) => VaultMediaService.addressOf(id),
  livePhotoOf: ({ livePhotoVideo }) => VaultMediaService.addressOf(livePhotoVideo!.id),
  save: async ({ id }, filename) => saveDecryptedFile(await VaultMediaService.fetchBlob(id), filename),
  moveFiles: async (items, folderId) => {
    const ids = items.map(({ id }) => id)
    const { moved } = await askingAgain(retryUntilResponse(() => VaultApi.moveVaultFiles(ids, folderId)))
    return `已移动 ${moved} 项`
  },
  deleteFile: ({ id }) => deleteFromVault(id),
  switchPrivacy: (items) => moveOutOfVault(items.map(({ id }) => id)),
  webPages: { ...common, ...vaultPages.space },
}
