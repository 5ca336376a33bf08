import { isNetworkClassError } from '@/core/http/classifyError'
import { isWord } from '@/core/http/doOnce'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { vaultLinkIsDown } from '../session/usePrivacyVaultStore'

const WAITS_MS = [300, 1500, 5000]

/**
 * Asks again while no answer comes: the server may have done what it was asked, and only its word was lost. For calls
 * that may be repeated. Without an answer in the end nobody knows: an `UnknownOutcome` says so.
 */
export async function insist<T>(ask: () => Promise<T>): Promise<T> {
  const hadLink = !vaultLinkIsDown()
  for (let tries = 0; ; tries += 1)
    try {
      return await ask()
    } catch (failure) {
      if (!isNetworkClassError(failure)) throw failure
      const wait = WAITS_MS[tries]
      if (wait === undefined || vaultLinkIsDown())
        throw hadLink && !isWord(failure) ? new UnknownOutcome(undefined, failure) : failure
      await new Promise((resolve) => setTimeout(resolve, wait))
    }
}
