import { apiClient } from './apiClient'
import { unlessGone } from './ApiError'
import { doAgain, startFreshness } from './doOnce'

/**
 * Sends a deletion. If no response arrives, it is sent once more, and "not found" then counts as success. This is only
 * done within a few seconds: later, another user action may have restored the record.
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
