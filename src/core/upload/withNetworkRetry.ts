import { appLogger } from '../log/appLogger'
import { generateTraceId } from '../log/traceContext'
import { UploadNetworkError } from './uploadErrors'

const RETRY_DELAY_MS = 400

/** Files that the server may have although no answer came: sent by another name, they would stand there twice. */
const unanswered = new WeakMap<Blob, string>()

/**
 * A link that failed once has often recovered by the next try; what the server refused stays refused. With the `picked`
 * file, a later upload of the same one is known to the server too.
 */
export async function withNetworkRetry<Result>(
  upload: (requestId: string) => Promise<Result>,
  picked?: Blob,
): Promise<Result> {
  const requestId = (picked && unanswered.get(picked)) ?? generateTraceId()
  if (picked) unanswered.delete(picked)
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
    if (picked && failure instanceof UploadNetworkError) unanswered.set(picked, requestId)
    throw failure
  }
}
