import { ApiError } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { downloadVaultStagedContent, putPresigned, requestVaultThumbUploadUrl } from '../api/PresignedUploader'
import { VaultApi } from '../api/VaultApi'
import type { VaultFile } from '../api/VaultFile'
import { cipherInWorker } from '../cipher/cipherInWorker'
import { encryptBytesToContainer } from '../cipher/container'
import { encryptVaultJson, makeFileKey, openFileKey } from '../cipher/vaultText'
import type { VaultFileMeta } from '../files/VaultFileMeta'
import { requireVaultMasterCryptoKey } from '../keys/VaultMasterKeyHolder'
import { PartUploads } from './PartUploads'
import { retryUntilResponse } from './retryUntilResponse'

export type VaultStage = 'downloading' | 'encrypting' | 'decrypting' | 'uploading' | 'verifying'

export interface TransferWork {
  fileId: string
  meta: VaultFileMeta
  thumbnail?: Blob | null
  /** Aborts the work. The file stays as it was. */
  signal: AbortSignal
  onProgress: (stage: VaultStage, done: number, total: number) => void
}

/**
 * Sends the final confirmation. If its response is lost, the upload must not be aborted: the server may have deleted
 * the original, and the uploaded copy would be the only one.
 */
export async function confirmThenAbandon(uploads: PartUploads, confirm: () => Promise<unknown>): Promise<void> {
  uploads.settle()
  try {
    await retryUntilResponse(confirm)
  } catch (failure) {
    if (!isNetworkClassError(failure)) await uploads.abandon()
    throw failure
  }
}

/** The file's encrypted keys, as the server lists them. */
type WrappedKeys = Pick<VaultFile, 'encFileKey' | 'encThumbKey'>

/** Another tab or device has already encrypted the file. */
export const isEncryptedAlready = (failure: unknown): boolean =>
  failure instanceof ApiError && failure.code === 'VAULT_ENCRYPTED'

/**
 * Encrypts a file of the private space. The server only deletes the original after this device has downloaded the
 * encrypted copy and found the same content in it. Returns the file's keys, or undefined if another device has already
 * encrypted it.
 */
export async function encryptFileIntoVault(work: TransferWork & { plain: Blob }): Promise<WrappedKeys | undefined> {
  const { fileId, plain, thumbnail, signal, onProgress } = work
  const masterKey = requireVaultMasterCryptoKey()
  const [{ key, wrapped: encFileKey }, encMeta] = await Promise.all([
    makeFileKey(masterKey),
    encryptVaultJson({ ...work.meta, size: plain.size }, masterKey),
  ])
  let uploads: PartUploads
  try {
    uploads = await PartUploads.begin(fileId, 'encrypt', signal)
  } catch (failure) {
    if (isEncryptedAlready(failure)) return undefined
    throw failure
  }
  let plainSha256: string
  let keys: WrappedKeys
  try {
    const sealed = await cipherInWorker(
      { kind: 'encrypt', file: plain, key },
      { onPart: uploads.send, onProgress: (done, total) => onProgress('encrypting', done, total) },
    )
    plainSha256 = sealed.plainSha256
    await uploads.finish()
    const { uploadId, parts } = uploads
    const picture = thumbnail?.size ? await sendThumbnail(fileId, thumbnail, masterKey) : undefined
    keys = { encFileKey, encThumbKey: picture?.encThumbKey }
    const body = {
      uploadId,
      parts,
      encFileKey,
      encMeta,
      plainSha256,
      encHeader: JSON.stringify(sealed.header),
      expectedCipherSize: sealed.cipherSize,
      cipherCrc64: sealed.cipherCrc64,
      ...picture,
    }
    await retryUntilResponse(() => VaultApi.completeUpload(fileId, 'encrypt', body))
    onProgress('verifying', 0, 1)
    const staged = await downloadVaultStagedContent(fileId)
    const readBack = await cipherInWorker(
      // Decrypts `encFileKey` instead of using `key`, to check `encFileKey` too. If it were wrong, the file could never
      // be opened again.
      { kind: 'digestContainer', file: staged, key: await openFileKey(encFileKey, masterKey) },
      { onProgress: (done, total) => onProgress('verifying', done, total) },
    )
    if (readBack !== plainSha256) throw new Error('回读校验失败：解密内容与原文件不一致')
  } catch (failure) {
    await uploads.abandon()
    throw failure
  }
  await confirmThenAbandon(uploads, () => VaultApi.verifyUpload(fileId, 'encrypt', plainSha256))
  return keys
}

async function sendThumbnail(fileId: string, thumbnail: Blob, masterKey: CryptoKey) {
  const { key, wrapped: encThumbKey } = await makeFileKey(masterKey)
  const { cipher, header, cipherCrc64 } = await encryptBytesToContainer(thumbnail, key)
  await putPresigned((await requestVaultThumbUploadUrl(fileId)).url, cipher)
  return {
    encThumbKey,
    encThumbHeader: JSON.stringify(header),
    encThumbSize: cipher.length,
    encThumbCrc64: cipherCrc64,
  }
}
