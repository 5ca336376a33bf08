import { isNetworkClassError } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'

const AWAY_AT_MOST_MS = 60_000

/** Since when the link is missing: one that stays away is not waited for with every file anew. */
let awaySince: number | undefined

function linkReturns(): Promise<boolean> {
  awaySince ??= Date.now()
  const left = awaySince + AWAY_AT_MOST_MS - Date.now()
  return new Promise((resolve) => {
    const end = (isBack: boolean) => {
      clearTimeout(timer)
      stopWatching()
      resolve(isBack)
    }
    const timer = setTimeout(() => end(false), Math.max(0, left))
    const stopWatching = networkStatusMonitor.subscribe(() => networkStatusMonitor.canRequest() && end(true))
  })
}

/** Many files take their time. A link that goes for a moment must not cost those whose turn comes then. */
export async function againWithLink<T>(upload: () => Promise<T>): Promise<T> {
  try {
    return await upload()
  } catch (failure) {
    const isAway = isNetworkClassError(failure) && !networkStatusMonitor.canRequest()
    if (!isAway || !(await linkReturns())) throw failure
    return await upload()
  } finally {
    if (networkStatusMonitor.canRequest()) awaySince = undefined
  }
}
