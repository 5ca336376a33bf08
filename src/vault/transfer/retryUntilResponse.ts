import { isNetworkClassError } from '@/core/http/classifyError'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { isErrorFromServer } from '@/core/http/writeOnce'
import { vaultLinkIsDown } from '../session/usePrivacyVaultStore'

const WAITS_MS = [300, 1500, 5000]

/**
 * Sends a request again if no response arrives. The server may have processed the first one, so this is only for
 * requests that can safely be repeated. If there is no response in the end, throws an `UnknownOutcome`.
 */
export async function retryUntilResponse<T>(ask: () => Promise<T>): Promise<T> {
  const hadLink = !vaultLinkIsDown()
  for (let tries = 0; ; tries += 1)
    try {
      return await ask()
    } catch (failure) {
      if (!isNetworkClassError(failure)) throw failure
      const wait = WAITS_MS[tries]
      if (wait === undefined || vaultLinkIsDown())
        throw hadLink && !isErrorFromServer(failure) ? new UnknownOutcome(undefined, failure) : failure
      await new Promise((resolve) => setTimeout(resolve, wait))
    }
}
