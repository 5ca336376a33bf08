import { DEFAULT_TIMEOUT_MS, getStoredToken, notifyGlobalErrorHandler, parseErrorResponse } from '../http/httpCore'
import { generateTraceId } from '../log/traceContext'
import { API_BASE_URL } from '../platform/apiHost'
import { UPLOAD_TIMED_OUT, uploadCancelled, UploadNetworkError, uploadRefused } from './uploadErrors'
import type { UploadRecord } from './uploadRequest'
import { withNetworkRetry } from './withNetworkRetry'

/**
 * The headers of one upload request. The token is read again each time, because it may change during a long upload.
 * When a file is sent again, `requestId` must stay the same: the server recognises it and stores the file only once.
 */
export function uploadHeaders(requestId = generateTraceId()): Record<string, string> {
  const token = getStoredToken()
  return { 'X-Trace-Id': requestId, ...(token && { Authorization: `Bearer ${token}` }) }
}

/** Sends a request with a timeout. A request that never ends would block all uploads that wait behind it. */
async function post(path: string, { signal, ...init }: RequestInit, timeoutMs: number): Promise<Response> {
  const end = new AbortController()
  const stop = () => end.abort()
  const timer = setTimeout(stop, timeoutMs)
  signal?.addEventListener('abort', stop)
  if (signal?.aborted) stop()
  const token = getStoredToken()
  try {
    const answer = await fetch(`${API_BASE_URL}${path}`, { ...init, method: 'POST', signal: end.signal })
    // If the session has expired, this asks the user to sign in again.
    if (answer.status === 401) notifyGlobalErrorHandler(await parseErrorResponse(answer.clone()), token)
    return answer
  } catch {
    if (signal?.aborted) throw uploadCancelled()
    throw new UploadNetworkError(end.signal.aborted ? UPLOAD_TIMED_OUT : undefined)
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', stop)
  }
}

interface JsonCall {
  /** Creates the error for an error response. */
  refusal: (status: number, body: string) => Error
  signal?: AbortSignal
  requestId?: string
}

export async function postUploadJson<Answer>(
  path: string,
  body: object,
  { refusal, signal, requestId }: JsonCall,
): Promise<Answer> {
  const headers = { 'Content-Type': 'application/json', ...uploadHeaders(requestId) }
  const answer = await post(path, { headers, body: JSON.stringify(body), signal }, DEFAULT_TIMEOUT_MS)
  if (!answer.ok) throw refusal(answer.status, await answer.text())
  return (await answer.json()) as Answer
}

const FORM_TIMEOUT_MS = 15 * 60_000

/** Sends a form in one request, without reporting the progress. */
export const postForm = (
  path: string,
  form: FormData,
  {
    timeoutMs = FORM_TIMEOUT_MS,
    requestId,
    signal,
  }: { timeoutMs?: number; requestId?: string; signal?: AbortSignal } = {},
): Promise<Response> => post(path, { headers: uploadHeaders(requestId), body: form, signal }, timeoutMs)

export async function postUploadForm<Answer = UploadRecord>(
  path: string,
  form: FormData,
  fallbackMessage?: string,
  timeoutMs?: number,
  signal?: AbortSignal,
  picked?: Blob,
): Promise<Answer> {
  const answer = await withNetworkRetry((requestId) => postForm(path, form, { timeoutMs, signal, requestId }), picked)
  if (!answer.ok) throw uploadRefused(answer.status, await answer.text(), fallbackMessage)
  return (await answer.json()) as Answer
}

export const postVideoForm = (form: FormData, picked?: Blob): Promise<UploadRecord> =>
  postUploadForm('/upload/video', form, '上传失败', 180_000, undefined, picked)
