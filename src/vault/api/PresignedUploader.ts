/**
 * Uploads and downloads the content of private files, at URLs that the server has signed. Files that aren't encrypted
 * yet are downloaded with an ordinary API request instead.
 */
import { fetchFile } from '@/core/http/fetchFile'
import { pathSegment } from '@/core/http/pathSegment'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { sendWithProgress } from '@/core/upload/sendWithProgress'
import { requireVaultToken } from '../session/usePrivacyVaultStore'
import type { VaultTransferKind } from './VaultApi'
import { vaultCalls } from './vaultCalls'

interface PutOptions {
  onSent?: (sentBytes: number, totalBytes: number) => void
  signal?: AbortSignal
}

/** Returns the ETag of the stored part, which is needed to complete the upload. */
export async function putPresigned(url: string, bytes: Uint8Array<ArrayBuffer> | Blob, options: PutOptions = {}) {
  const { ok, status, text, readHeader } = await sendWithProgress({
    method: 'PUT',
    url,
    headers: { 'Content-Type': 'application/octet-stream' },
    body: bytes instanceof Blob ? bytes : new Blob([bytes]),
    timeoutMs: 0,
    ...options,
    networkMessage: '直传 OSS 失败，请检查网络连接',
    timeoutMessage: '直传 OSS 超时',
  })
  if (!ok) throw new Error(`直传 OSS 失败（HTTP ${status}）${text && `: ${text.slice(0, 200)}`}`)
  const tag = (readHeader('ETag') ?? '').replace(/^"|"$/g, '').trim()
  if (!tag) throw new Error('OSS 未返回 ETag，上传可能未生效')
  return tag
}

export async function downloadPresigned(url: string): Promise<Blob> {
  const answer = await fetchFile(url)
  if (answer.ok) return answer.blob()
  appLogger.warn('[VaultPresign] 直连下载失败', { status: answer.status })
  throw new Error(`直连下载失败（HTTP ${answer.status}）`)
}

const fileAt = (id: string, what: string) => `/files/${pathSegment(id)}/${what}`

const download = async (path: string): Promise<Blob> =>
  downloadPresigned((await vaultCalls.get<{ url: string }>(path)).url)

export async function downloadVaultContent(fileId: string): Promise<Blob> {
  requireVaultToken()
  try {
    return await download(fileAt(fileId, 'content/download-url'))
  } catch (failure) {
    appLogger.error('[PrivacyVault] 拉取隐私文件内容失败', { fileId, error: failureText(failure) })
    throw failure
  }
}

export const downloadVaultThumbnail = (fileId: string) => download(fileAt(fileId, 'thumbnail/download-url'))

/** Downloads the copy that this device has just uploaded, to check its content. */
export const downloadVaultStagedContent = (fileId: string) => download(fileAt(fileId, 'staged-download-url'))

/** The content of a file that isn't encrypted yet. */
export const fetchVaultPlainContent = (fileId: string) => vaultCalls.getBytes(fileAt(fileId, 'content'))
export const fetchVaultPlainThumbnail = (fileId: string) => vaultCalls.getBytes(fileAt(fileId, 'thumbnail'))

export const requestVaultThumbUploadUrl = (fileId: string) =>
  vaultCalls.post<{ url: string }>(fileAt(fileId, 'encrypt/thumb-url'))

interface SignedParts {
  urls: { partNumber: number; url: string }[]
}

export const requestVaultPartUploadUrls = (
  fileId: string,
  kind: VaultTransferKind,
  upload: { key: string; uploadId: string; partNumbers: number[] },
) => vaultCalls.post<SignedParts>(fileAt(fileId, `${kind}/upload-urls`), upload)

interface SignerOptions {
  signUrls: (partNumbers: number[]) => Promise<SignedParts>
  batchSize?: number
}

/** Uploads the parts of a file. Requests their signed URLs in batches. */
export function createMultipartUrlSigner({ signUrls, batchSize = 4 }: SignerOptions) {
  const known = new Map<number, string>()
  const pending = new Map<number, Promise<void>>()

  const sign = async (batch: number) => {
    const partNumbers = Array.from({ length: batchSize }, (_, index) => batch * batchSize + index + 1)
    try {
      for (const { partNumber, url } of (await signUrls(partNumbers)).urls) known.set(partNumber, url)
    } finally {
      pending.delete(batch)
    }
  }
  const addressOf = async (partNumber: number) => {
    if (known.has(partNumber)) return known.get(partNumber)!
    const batch = Math.floor((partNumber - 1) / batchSize)
    if (!pending.has(batch)) pending.set(batch, sign(batch))
    await pending.get(batch)
    const url = known.get(partNumber)
    if (!url) throw new Error(`未获取到第 ${partNumber} 个分片的上传地址`)
    return url
  }
  return {
    upload: async (partNumber: number, bytes: Uint8Array<ArrayBuffer> | Blob, options?: PutOptions) =>
      putPresigned(await addressOf(partNumber), bytes, options),
  }
}
