/** Moves a single file into or out of the private space. The video of a live photo is a file of its own. */
import { ApiError } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { runExclusive } from '@/core/storage/runExclusive'
import { isPrivateNow } from '../api/isPrivateNow'
import { downloadVaultContent, fetchVaultPlainContent, fetchVaultPlainThumbnail } from '../api/PresignedUploader'
import type { VaultFile } from '../api/VaultFile'
import { buildLivePhotoVideoMeta, buildVaultFileMeta } from '../files/VaultFileMeta'
import { VaultMediaService } from '../files/VaultMediaService'
import { encryptFileIntoVault, isEncryptedAlready, type TransferWork } from './encryptFileIntoVault'
import { makeImageThumbnail } from './makeImageThumbnail'
import { releaseFileFromVault } from './releaseFileFromVault'

type Watch = Pick<TransferWork, 'signal' | 'onProgress'>

/** Prevents two tabs from working on the same file. */
const alone = <T>(fileId: string, work: () => Promise<T>): Promise<T> => runExclusive(`vault-file:${fileId}`, work)

async function pictureOf({ id, mimeType }: VaultFile, plain: Blob): Promise<Blob | null> {
  const known = await fetchVaultPlainThumbnail(id).catch(() => null)
  if (known?.size) return known
  return mimeType.startsWith('image/') ? makeImageThumbnail(plain) : null
}

/** Encrypts a file of the private space. If another tab has already done it, that counts as success. */
export const encryptFile = (file: VaultFile, watch: Watch, isCompanion = false): Promise<void> =>
  alone(file.id, async () => {
    try {
      watch.onProgress('downloading', 0, 1)
      const plain = await fetchVaultPlainContent(file.id)
      const meta = isCompanion ? buildLivePhotoVideoMeta(file) : buildVaultFileMeta(file)
      const thumbnail = isCompanion ? null : await pictureOf(file, plain)
      const keys = await encryptFileIntoVault({ fileId: file.id, plain, meta, thumbnail, ...watch })
      if (keys) VaultMediaService.noteEncrypted(file.id, keys)
    } catch (failure) {
      if (!isEncryptedAlready(failure)) throw failure
    }
  })

const isReleasedAlready = (failure: unknown): boolean =>
  failure instanceof ApiError && failure.code === 'VAULT_NOT_PRIVATE'

/** Decrypts a file on this device and moves it back to the drive. */
export const releaseFile = (file: VaultFile, watch: Watch, isCompanion = false): Promise<void> =>
  alone(file.id, async () => {
    const { id: fileId, encFileKey, encThumbKey } = file
    if (!encFileKey) throw new Error('缺少文件密钥，请重新加载隐私空间')
    try {
      watch.onProgress('downloading', 0, 1)
      const cipher = await downloadVaultContent(fileId)
      const meta = isCompanion ? buildLivePhotoVideoMeta(file) : buildVaultFileMeta(file)
      const thumbnail = !isCompanion && encThumbKey ? await shownPicture(file) : null
      await releaseFileFromVault({ fileId, cipher, encFileKey, meta, thumbnail, ...watch })
    } catch (failure) {
      // The file may have been moved although the last response was lost.
      const isOut =
        isReleasedAlready(failure) || (isNetworkClassError(failure) && (await isPrivateNow(fileId)) === false)
      if (!isOut) throw failure
    }
  })

async function shownPicture(file: VaultFile): Promise<Blob | null> {
  const [shown] = await VaultMediaService.withThumbnails([file])
  if (!shown?.thumbnailUrl) return null
  return fetch(shown.thumbnailUrl).then(
    (answer) => (answer.ok ? answer.blob() : null),
    () => null,
  )
}
