import { apiClient } from './apiClient'
import { unlessGone } from './ApiError'
import { doAgain, startFreshness } from './doOnce'

/**
 * Deletes. Without an answer it soon asks once more: what is gone by then is as it should be, and must not be told as a
 * failure. A late second try would delete what was restored meanwhile.
 */
export const deleteOnce = <T = undefined>(path: string): Promise<T | undefined> =>
  doAgain(
    () =>
      apiClient.delete<T>(path).catch((failure: unknown) => {
        unlessGone(failure)
        return undefined
      }),
    startFreshness(),
  )
