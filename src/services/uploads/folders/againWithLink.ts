import { ApiError } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'

const AWAY_AT_MOST_MS = 60_000
const ASK_EVERY_MS = 1_000
const MOST_TRIES = 4

/** Since when the server is away: one that stays away is not waited for with every file anew. */
let awaySince: number | undefined

async function serverReturns(): Promise<boolean> {
  awaySince ??= Date.now()
  while (Date.now() < awaySince + AWAY_AT_MOST_MS) {
    // The device may have its link all the time, while the server starts anew.
    if ((await networkStatusMonitor.probe({ force: true })) && networkStatusMonitor.canRequest()) return true
    await new Promise((resolve) => setTimeout(resolve, ASK_EVERY_MS))
  }
  return false
}

/**
 * Many files take their time. A server that goes for a moment must not cost those whose turn comes then. `findArrived`
 * asks it afterwards whether only the answer was lost: a second try would store the file twice.
 */
export async function againWithLink<T>(
  upload: () => Promise<T>,
  findArrived: () => Promise<T | undefined>,
): Promise<T> {
  for (let tries = 1; ; tries += 1)
    try {
      const result = (tries > 1 && (await findArrived())) || (await upload())
      awaySince = undefined
      return result
    } catch (failure) {
      // A server that breaks over a file would do so again, and a full disk stays full.
      const isBroken = failure instanceof ApiError && [500, 507].includes(failure.status)
      const mayPass = isNetworkClassError(failure) && !isBroken && tries < MOST_TRIES
      if (!mayPass || !(await serverReturns())) throw failure
    }
}
