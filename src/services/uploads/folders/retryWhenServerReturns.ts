import { ApiError } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'

const AWAY_AT_MOST_MS = 60_000
const ASK_EVERY_MS = 1_000
const MAX_TRIES = 4

/**
 * When the server became unreachable. All files share this time: otherwise each of them would wait for a whole minute
 * before it fails.
 */
let awaySince: number | undefined

async function serverReturns(): Promise<boolean> {
  awaySince ??= Date.now()
  while (Date.now() < awaySince + AWAY_AT_MOST_MS) {
    // The server may be restarting while the device is online, so the server itself has to be asked.
    if ((await networkStatusMonitor.probe({ force: true })) && networkStatusMonitor.canRequest()) return true
    await new Promise((resolve) => setTimeout(resolve, ASK_EVERY_MS))
  }
  return false
}

/**
 * Repeats a failed upload when the server is back, so that a short outage during the upload of many files loses none of
 * them. `findArrived` first looks whether only the response was lost: otherwise the file would be stored twice.
 */
export async function retryWhenServerReturns<T>(
  upload: () => Promise<T>,
  findArrived: () => Promise<T | undefined>,
): Promise<T> {
  for (let tries = 1; ; tries += 1)
    try {
      const result = (tries > 1 && (await findArrived())) || (await upload())
      awaySince = undefined
      return result
    } catch (failure) {
      // After 500 (the server failed on this file) and 507 (disk full) another attempt would fail too.
      const isBroken = failure instanceof ApiError && [500, 507].includes(failure.status)
      const mayPass = isNetworkClassError(failure) && !isBroken && tries < MAX_TRIES
      if (!mayPass || !(await serverReturns())) throw failure
    }
}
