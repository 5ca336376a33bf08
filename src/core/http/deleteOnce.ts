import { apiClient } from './apiClient'
import { isRefusal, unlessGone } from './ApiError'

/**
 * Deletes. Without an answer it asks once more: what is gone by then is as it should be, and must not be told as a
 * failure.
 */
export async function deleteOnce(path: string): Promise<void> {
  const send = () => apiClient.delete(path).catch(unlessGone)
  await send().catch((failure: unknown) => {
    if (isRefusal(failure)) throw failure
    return send()
  })
}
