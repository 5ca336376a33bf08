import { appLogger } from '../log/appLogger'
import { generateTraceId } from '../log/traceContext'
import { UploadNetworkError } from './uploadErrors'

const RETRY_DELAY_MS = 400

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
