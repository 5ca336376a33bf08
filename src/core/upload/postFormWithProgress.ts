import { appLogger } from '../log/appLogger'
import { generateTraceId } from '../log/traceContext'
import { percentSent, sendWithProgress } from './sendWithProgress'
import { uploadHeaders } from './uploadCalls'
import { UploadNetworkError, uploadRefused } from './uploadErrors'
import type { UploadRecord } from './uploadRequest'

const RETRY_DELAY_MS = 400

interface PostOptions {
  timeoutMs?: number
  onProgress?: (percent: number) => void
  signal?: AbortSignal
  requestId?: string
}

export async function postFormWithProgress(
  url: string,
  form: FormData,
  { timeoutMs = 180_000, onProgress, signal, requestId }: PostOptions = {},
): Promise<UploadRecord> {
  const answer = await sendWithProgress({
    url,
    headers: uploadHeaders(requestId),
    body: form,
    timeoutMs,
    signal,
    onSent: (sent, total) => onProgress?.(percentSent(sent, total)),
  })
  if (!answer.ok) throw uploadRefused(answer.status, answer.text)
  onProgress?.(100)
  try {
    return JSON.parse(answer.text) as UploadRecord
  } catch {
    throw new Error('上传响应解析失败')
  }
}

/** A link that failed once has often recovered by the next try; what the server refused stays refused. */
export async function withNetworkRetry<Result>(upload: (requestId: string) => Promise<Result>): Promise<Result> {
  const requestId = generateTraceId()
  try {
    return await upload(requestId)
  } catch (failure) {
    if (!(failure instanceof UploadNetworkError)) throw failure
    appLogger.warn('[Upload] 网络层失败，重试一次', { error: failure.message })
  }
  await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS))
  return upload(requestId)
}
