/** How a request reaches the private space: with the token that the last unlock gave. */
import { apiClient } from '@/core/http/apiClient'
import { ApiError } from '@/core/http/ApiError'
import {
  getVaultToken,
  requireVaultToken,
  usePrivacyVaultStore,
  vaultLinkIsDown,
} from '../session/usePrivacyVaultStore'

export const VAULT = '/privacy/vault'

export const VAULT_OFFLINE = '当前网络不可用，隐私空间解锁需要联网'

/** An unlock is refused at once without a link, in place of a minute of waiting. */
export function assertVaultOnline(): void {
  if (vaultLinkIsDown()) throw new Error(VAULT_OFFLINE)
}

async function withToken<T>(send: (token: string) => Promise<T>): Promise<T> {
  const token = requireVaultToken()
  try {
    return await send(token)
  } catch (failure) {
    // A server that was started anew has forgotten every token: the space must not look open any longer.
    const isForgotten = failure instanceof ApiError && failure.code === 'VAULT_LOCKED'
    if (isForgotten && getVaultToken() === token) usePrivacyVaultStore.getState().clear()
    throw failure
  }
}

export const vaultCalls = {
  get: <T>(path: string) => withToken((token) => apiClient.getWithVaultJson<T>(VAULT + path, token)),
  /** As a blob, which the browser may keep on its disk. */
  getBytes: (path: string) => withToken(async (token) => (await apiClient.getWithVault(VAULT + path, token)).blob()),
  post: <T = unknown>(path: string, body?: unknown, timeoutMs?: number) =>
    withToken((token) => apiClient.postWithVault<T>(VAULT + path, token, body, timeoutMs)),
  patch: <T = unknown>(path: string, body: unknown) =>
    withToken((token) => apiClient.patchWithVault<T>(VAULT + path, token, body)),
  delete: <T = unknown>(path: string) => withToken((token) => apiClient.deleteWithVault<T>(VAULT + path, token)),
}
