import { getStoredToken, notifyGlobalErrorHandler, parseErrorResponse } from '../http/httpCore'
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
  const token = getStoredToken()
  const answer = await sendWithProgress({
    url,
    headers: uploadHeaders(requestId),
    body: form,
    timeoutMs,
    signal,
    onSent: (sent, total) => onProgress?.(percentSent(sent, total)),
  })
  // If the session has expired, this asks the user to sign in again.
  if (answer.status === 401)
    notifyGlobalErrorHandler(await parseErrorResponse(new Response(answer.text, { status: 401 })), token)
  if (!answer.ok) throw uploadRefused(answer.status, answer.text)
  onProgress?.(100)
  try {
    return JSON.parse(answer.text) as UploadRecord
  } catch {
    throw new Error('上传响应解析失败')
  }
}
