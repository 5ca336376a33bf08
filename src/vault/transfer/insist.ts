import { isNetworkClassError } from '@/core/http/classifyError'
import { vaultLinkIsDown } from '../session/usePrivacyVaultStore'

const WAITS_MS = [300, 1500, 5000]

/**
 * Asks again while no answer comes: the server may have done what it was asked, and only its word was lost. For calls
 * that may be repeated.
 */
export async function insist<T>(ask: () => Promise<T>): Promise<T> {
  for (const wait of WAITS_MS)
    try {
      return await ask()
    } catch (failure) {
      if (!isNetworkClassError(failure) || vaultLinkIsDown()) throw failure
      await new Promise((resolve) => setTimeout(resolve, wait))
    }
  return ask()
}
