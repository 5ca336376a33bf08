import { getStoredToken } from '../http/httpCore'
import { generateTraceId } from '../log/traceContext'
import { API_BASE_URL } from '../platform/apiHost'
import { UPLOAD_TIMED_OUT, uploadCancelled, UploadNetworkError, uploadRefused } from './uploadErrors'
import type { UploadRecord } from './uploadRequest'

/**
 * The token is read anew for every request: a long upload may outlive its first one. When only the answer was lost, the
 * browser or the app sends the file again: by the same `requestId` the server knows it, and keeps one file.
 */
export function uploadHeaders(requestId = generateTraceId()): Record<string, string> {
  const token = getStoredToken()
  return { 'X-Trace-Id': requestId, ...(token && { Authorization: `Bearer ${token}` }) }
}

async function post(path: string, init: RequestInit): Promise<Response> {
  try {
    return await fetch(`${API_BASE_URL}${path}`, { ...init, method: 'POST' })
  } catch {
    throw init.signal?.aborted ? uploadCancelled() : new UploadNetworkError()
  }
}

interface JsonCall {
  /** The error to throw for a refusal. */
  refusal: (status: number, body: string) => Error
  signal?: AbortSignal
  requestId?: string
}

export async function postUploadJson<Answer>(
  path: string,
  body: object,
  { refusal, signal, requestId }: JsonCall,
): Promise<Answer> {
  const answer = await post(path, {
    headers: { 'Content-Type': 'application/json', ...uploadHeaders(requestId) },
    body: JSON.stringify(body),
    signal,
  })
  if (!answer.ok) throw refusal(answer.status, await answer.text())
  return (await answer.json()) as Answer
}

/** Posts a form in one piece, without progress; without a time-out it may take as long as it needs. */
export async function postForm(
  path: string,
  form: FormData,
  { timeoutMs, requestId }: { timeoutMs?: number; requestId?: string } = {},
): Promise<Response> {
  const controller = new AbortController()
  const timer = timeoutMs === undefined ? undefined : setTimeout(() => controller.abort(), timeoutMs)
  try {
    return await post(path, { headers: uploadHeaders(requestId), body: form, signal: controller.signal })
  } catch (failure) {
    throw controller.signal.aborted ? new UploadNetworkError(UPLOAD_TIMED_OUT) : failure
  } finally {
    clearTimeout(timer)
  }
}

export async function postUploadForm<Answer = UploadRecord>(
  path: string,
  form: FormData,
  fallbackMessage?: string,
  timeoutMs?: number,
): Promise<Answer> {
  const answer = await postForm(path, form, { timeoutMs })
  if (!answer.ok) throw uploadRefused(answer.status, await answer.text(), fallbackMessage)
  return (await answer.json()) as Answer
}

export const postVideoForm = (form: FormData): Promise<UploadRecord> =>
  postUploadForm('/upload/video', form, '上传失败', 180_000)
