import { apiClient } from './apiClient'
import { ignoreNotFound } from './ApiError'
import { writeWithRetry, startRetryWindow } from './writeOnce'

/**
 * Sends a deletion, for which "not found" counts as success. If no response arrives, it is sent once more. This is only
 * done within a few seconds: later, another user action may have restored the record.
 */
export const deleteOnce = <T = undefined>(path: string): Promise<T | undefined> =>
  writeWithRetry(
    () =>
      apiClient.delete<T>(path).catch((failure: unknown) => {
        ignoreNotFound(failure)
        return undefined
      }),
    startRetryWindow(),
  )
