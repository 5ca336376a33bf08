import { apiClient } from './apiClient'
import { unlessGone } from './ApiError'
import { doAgain } from './doOnce'

/**
 * Deletes. Without an answer it asks once more: what is gone by then is as it should be, and must not be told as a
 * failure.
 */
export const deleteOnce = (path: string): Promise<void> => doAgain(() => apiClient.delete<void>(path).catch(unlessGone))
