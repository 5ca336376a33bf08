/** Requests to the private space. They carry the token of the last unlock. */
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

/** Throws at once while offline, so the user doesn't wait a minute for the unlock to fail. */
export function assertVaultOnline(): void {
  if (vaultLinkIsDown()) throw new Error(VAULT_OFFLINE)
}

/** Sends a request with the token of the last unlock. If the server doesn't accept the token, the space is locked. */
export async function withVaultToken<T>(send: (token: string) => Promise<T>): Promise<T> {
  const token = requireVaultToken()
  try {
    return await send(token)
  } catch (failure) {
    // After a restart the server doesn't know any token. So the app must show the space as locked, too.
    const isForgotten = failure instanceof ApiError && failure.code === 'VAULT_LOCKED'
    if (isForgotten && getVaultToken() === token) usePrivacyVaultStore.getState().clear()
    throw failure
  }
}

export const vaultCalls = {
  get: <T>(path: string) => withVaultToken((token) => apiClient.getWithVaultJson<T>(VAULT + path, token)),
  /** Returns a blob, which the browser can keep on disk instead of in memory. */
  getBytes: (path: string) =>
    withVaultToken(async (token) => (await apiClient.getWithVault(VAULT + path, token)).blob()),
  post: <T = unknown>(path: string, body?: unknown, timeoutMs?: number) =>
    withVaultToken((token) => apiClient.postWithVault<T>(VAULT + path, token, body, timeoutMs)),
  patch: <T = unknown>(path: string, body: unknown) =>
    withVaultToken((token) => apiClient.patchWithVault<T>(VAULT + path, token, body)),
  delete: <T = unknown>(path: string) => withVaultToken((token) => apiClient.deleteWithVault<T>(VAULT + path, token)),
}
