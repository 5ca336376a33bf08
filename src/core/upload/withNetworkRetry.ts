import { appLogger } from '../log/appLogger'
import { generateTraceId } from '../log/traceContext'
import { UploadNetworkError } from './uploadErrors'

const RETRY_DELAY_MS = 400

/**
 * The request ids of files that the server may have stored although no response arrived. If such a file is uploaded
 * again, it needs the same id. Otherwise the server would store it twice.
 */
const unansweredIds = new WeakMap<Blob, string>()

/**
 * Retries an upload once after a network error, but not if the server refused it. `picked` is the file that the user
 * has chosen: if they upload it again later, the same request id is used.
 */
export async function withNetworkRetry<Result>(
  upload: (requestId: string) => Promise<Result>,
  picked?: Blob,
): Promise<Result> {
  const requestId = (picked && unansweredIds.get(picked)) ?? generateTraceId()
  if (picked) unansweredIds.delete(picked)
  try {
    return await upload(requestId)
  } catch (failure) {
    if (!(failure instanceof UploadNetworkError)) throw failure
    appLogger.warn('[Upload] 网络层失败，重试一次', { error: failure.message })
  }
  await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS))
  try {
    return await upload(requestId)
  } catch (failure) {
    if (picked && failure instanceof UploadNetworkError) unansweredIds.set(picked, requestId)
    throw failure
  }
}
