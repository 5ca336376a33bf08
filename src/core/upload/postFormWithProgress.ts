import { percentSent, sendWithProgress } from './sendWithProgress'
import { uploadHeaders } from './uploadCalls'
import { uploadRefused } from './uploadErrors'
import type { UploadRecord } from './uploadRequest'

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
