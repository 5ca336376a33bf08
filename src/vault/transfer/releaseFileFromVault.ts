import { blobToBase64 } from '@/core/text/base64'
import { downloadVaultStagedContent } from '../api/PresignedUploader'
import { VaultApi } from '../api/VaultApi'
import { cipherInWorker } from '../cipher/cipherInWorker'
import { openFileKey } from '../cipher/vaultText'
import { VAULT_CONSTANTS } from '../keys/vaultConstants'
import { requireVaultMasterCryptoKey } from '../keys/VaultMasterKeyHolder'
import { confirmThenAbandon, type TransferWork } from './encryptFileIntoVault'
import { PartUploads } from './PartUploads'
import { retryUntilResponse } from './retryUntilResponse'

const PART_BYTES = VAULT_CONSTANTS.VAULT_PART_FLUSH_BYTES

interface Release extends TransferWork {
  cipher: Blob
  encFileKey: string
}

/**
 * Decrypts a file on this device and uploads it to the drive, which only shows it after the uploaded content has been
 * verified.
 */
export async function releaseFileFromVault(work: Release): Promise<void> {
  const { fileId, cipher, meta, thumbnail, signal, onProgress } = work
  const key = await openFileKey(work.encFileKey, requireVaultMasterCryptoKey())
  const plain = await cipherInWorker(
    { kind: 'decrypt', file: cipher, key, mimeType: meta.mimeType },
    { onProgress: (done, total) => onProgress('decrypting', done, total) },
  )
  // If the encrypted file was replaced by an empty one, the decryption doesn't fail. So the size is checked too.
  if (plain.size !== meta.size) throw new Error('密文容器长度不一致')
  signal.throwIfAborted()
  const uploads = await PartUploads.begin(fileId, 'release', signal)
  let plainSha256: string
  try {
    const { sha256, crc64 } = await cipherInWorker({ kind: 'digestFile', file: plain })
    plainSha256 = sha256
    for (let start = 0; start === 0 || start < plain.size; start += PART_BYTES) {
      await uploads.send(start / PART_BYTES + 1, plain.slice(start, start + PART_BYTES))
      onProgress('uploading', Math.min(start + PART_BYTES, plain.size), plain.size)
    }
    await uploads.finish()
    const { uploadId, parts } = uploads
    const body = {
      uploadId,
      parts,
      plainSha256,
      meta: JSON.stringify(meta),
      expectedSize: plain.size,
      plainCrc64: crc64,
      thumbCipher: thumbnail?.size ? await blobToBase64(thumbnail) : undefined,
    }
    await retryUntilResponse(() => VaultApi.completeUpload(fileId, 'release', body))
    onProgress('verifying', 0, 1)
    const staged = await downloadVaultStagedContent(fileId)
    const readBack = await cipherInWorker({ kind: 'digestFile', file: staged })
    if (readBack.sha256 !== sha256) throw new Error('回读校验失败：上传的明文与原文件不一致')
  } catch (failure) {
    await uploads.abandon()
    throw failure
  }
  await confirmThenAbandon(uploads, () => VaultApi.verifyUpload(fileId, 'release', plainSha256))
}
