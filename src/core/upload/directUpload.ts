import { percentSent, sendWithProgress } from './sendWithProgress'
import { postUploadJson } from './uploadCalls'
import { DirectUploadUnavailableError, UploadNetworkError, uploadRefused } from './uploadErrors'
import type { UploadRecord, UploadRequest } from './uploadRequest'
import { withNetworkRetry } from './withNetworkRetry'

const PUT_TIMEOUT_MS = 15 * 60_000

const refusal = (status: number, body: string): Error =>
  status === 501 || status === 503 ? new DirectUploadUnavailableError('服务端未配置直传') : uploadRefused(status, body)

/** Uploads a file directly to the object storage, to a URL that the server has signed. */
export async function directUpload(upload: UploadRequest): Promise<UploadRecord> {
  const { type, file, filename, mimeType, folderId, purpose, onProgress } = upload
  const description = { type, filename, size: file.size, mimeType, duration: upload.duration || undefined }
  const target = await postUploadJson<{ url: string; contentType: string; key: string }>(
    '/upload/direct/initiate',
    description,
    { refusal },
  )
  await putObject(target, upload)
  const object = { ...description, key: target.key, folderId, purpose }
  // This request is retried. If it failed, the whole file would have to be uploaded again.
  const record = await withNetworkRetry(
    (requestId) => postUploadJson<UploadRecord>('/upload/direct/complete', object, { refusal, requestId }),
    file,
  )
  onProgress?.(100)
  return record
}

async function putObject(
  { url, contentType }: { url: string; contentType: string },
  { file, signal, onProgress }: UploadRequest,
): Promise<void> {
  const answer = await sendWithProgress({
    method: 'PUT',
    url,
    headers: { 'Content-Type': contentType },
    body: file,
    timeoutMs: PUT_TIMEOUT_MS,
    signal,
    onSent: (sent, total) => onProgress?.(percentSent(sent, total)),
    networkMessage: '直传网络失败',
    timeoutMessage: '直传超时',
  }).catch((failure: unknown) => {
    throw failure instanceof UploadNetworkError ? new DirectUploadUnavailableError(failure.message) : failure
  })
  if (!answer.ok) throw new DirectUploadUnavailableError(`直传失败（HTTP ${answer.status}）`)
}
