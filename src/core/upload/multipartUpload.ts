import { API_BASE_URL } from '../platform/apiHost'
import { sendWithProgress } from './sendWithProgress'
import { postUploadJson, uploadHeaders } from './uploadCalls'
import { MultipartUnavailableError, uploadCancelled, uploadRefused } from './uploadErrors'
import type { UploadRecord, UploadRequest } from './uploadRequest'
import { withNetworkRetry } from './withNetworkRetry'

const DEFAULT_PART_BYTES = 5 * 1024 * 1024
const PARTS_AT_ONCE = 3
/** The delays after the first and the second failure of a part. */
const RETRY_DELAYS_MS = [500, 1000]
const PART_TIMEOUT_MS = 180_000

interface MultipartTarget {
  uploadId: string
  key: string
  partSize?: number
}

interface UploadedPart {
  partNumber: number
  etag: string
}

const refusal = (fallback: string) => (status: number, body: string) => {
  const refused = uploadRefused(status, body, fallback)
  return status === 503 ? new MultipartUnavailableError(refused.message) : refused
}

/** Uploads a file to the server in parts, three at a time. If a part fails, only this part is sent again. */
export async function multipartUpload(upload: UploadRequest): Promise<UploadRecord> {
  const { type, file, filename, mimeType, duration, folderId, purpose, signal, onProgress } = upload
  const description = { type, filename, size: file.size, mimeType, duration }
  const target = await postUploadJson<MultipartTarget>('/upload/multipart/initiate', description, {
    refusal: refusal('初始化上传失败'),
    signal,
  })
  const { key, uploadId } = target
  // Aborts all parts that are being sent, when the caller cancels the upload or a part has failed after all retries.
  const parts = new AbortController()
  const stop = () => parts.abort()
  signal?.addEventListener('abort', stop)
  try {
    if (signal?.aborted) throw uploadCancelled()
    const uploaded = await sendParts(upload, target, parts.signal)
    const object = { ...description, key, uploadId, parts: uploaded, folderId: folderId ?? null, purpose }
    const record = await withNetworkRetry(
      (requestId) =>
        postUploadJson<UploadRecord>('/upload/multipart/complete', object, {
          refusal: refusal('上传失败'),
          signal,
          requestId,
        }),
      file,
    )
    onProgress?.(100)
    return record
  } catch (failure) {
    stop()
    postUploadJson('/upload/multipart/abort', { key, uploadId }, { refusal: refusal('') }).catch(() => undefined)
    throw failure
  } finally {
    signal?.removeEventListener('abort', stop)
  }
}

async function sendParts(
  { file, onProgress }: UploadRequest,
  target: MultipartTarget,
  signal: AbortSignal,
): Promise<UploadedPart[]> {
  const partSize = target.partSize && target.partSize > 0 ? target.partSize : DEFAULT_PART_BYTES
  const partCount = Math.max(1, Math.ceil(file.size / partSize))
  const uploaded: UploadedPart[] = []
  const sentBytes = new Map<number, number>()
  let reported = 0
  onProgress?.(0)

  const noteSent = (partNumber: number, bytes: number) => {
    // A part that is sent again must not move the progress bar back.
    sentBytes.set(partNumber, Math.max(bytes, sentBytes.get(partNumber) ?? 0))
    const total = [...sentBytes.values()].reduce((sum, sent) => sum + sent, 0)
    const percent = Math.min(99, Math.floor((total / Math.max(1, file.size)) * 100))
    if (percent !== reported) onProgress?.((reported = percent))
  }

  let nextPart = 1
  const work = async () => {
    while (nextPart <= partCount) {
      const partNumber = nextPart++
      const chunk = file.slice((partNumber - 1) * partSize, partNumber * partSize)
      const note = (bytes: number) => noteSent(partNumber, Math.min(bytes, chunk.size))
      uploaded.push(await uploadPart({ ...target, partNumber, chunk, signal, onSent: note }))
      note(chunk.size)
    }
  }
  await Promise.all(Array.from({ length: Math.min(PARTS_AT_ONCE, partCount) }, work))
  return uploaded
}

interface Part extends MultipartTarget {
  partNumber: number
  chunk: Blob
  signal: AbortSignal
  onSent: (bytes: number) => void
}

async function uploadPart(part: Part): Promise<UploadedPart> {
  for (const delay of RETRY_DELAYS_MS) {
    try {
      return await postPart(part)
    } catch (failure) {
      if (part.signal.aborted) throw failure
      await new Promise((resolve) => setTimeout(resolve, delay))
    }
  }
  return postPart(part)
}

async function postPart({ key, uploadId, partNumber, chunk, signal, onSent }: Part): Promise<UploadedPart> {
  const form = new FormData()
  form.append('key', key)
  form.append('uploadId', uploadId)
  form.append('partNumber', String(partNumber))
  form.append('chunk', chunk, `part-${partNumber}`)
  const answer = await sendWithProgress({
    url: `${API_BASE_URL}/upload/multipart/part`,
    headers: uploadHeaders(),
    body: form,
    timeoutMs: PART_TIMEOUT_MS,
    signal,
    onSent,
    networkMessage: '分片上传失败，请检查网络连接',
    timeoutMessage: '分片上传超时',
  })
  if (!answer.ok) throw uploadRefused(answer.status, answer.text, '分片上传失败')
  const etag = readEtag(answer.text)
  if (!etag) throw new Error('分片上传响应缺少 ETag')
  return { partNumber, etag }
}

function readEtag(body: string): string | undefined {
  try {
    return (JSON.parse(body) as { etag?: string }).etag
  } catch {
    throw new Error('分片上传响应解析失败')
  }
}
