import { create } from 'zustand'
import { apiClient } from '@/core/http/apiClient'
import { browserIsOnline, networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { userStore } from '@/core/session/userStore'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { clearVaultMasterKey, hasVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import type { VaultStatus } from './VaultStatus'

interface PrivacyVaultStore {
  /** Sent with every request to the private space. It is only kept in memory. */
  vaultToken: string | null
  status: VaultStatus | null
  /** Why the status could not be loaded. */
  initError: string | null
  unlocked: boolean
  /** Updated with every activity of the user, to measure the idle time. */
  unlockedAt: number | null
  expiresAt: number | null
  /** Loads the status. */
  init: () => Promise<void>
  /** Set the master key first: without it the space doesn't count as unlocked. */
  setToken: (token: string, lifetimeSeconds?: number) => void
  updateStatus: (status: VaultStatus) => void
  touch: () => void
  isExpired: () => boolean
  isIdleLocked: () => boolean
  /** Locks the space. On the event "vault:locked" every part of the app discards its decrypted data. */
  clear: () => void
}

const IDLE_MS = 180_000
const STATUS_KEY = 'vault_status_cache'
/** Earlier versions stored the token on the device. It is removed from there. */
const OLD_TOKEN_KEY = 'vault_token'

const LOCKED = { vaultToken: null, unlocked: false, unlockedAt: null, expiresAt: null }

export const fetchVaultStatus = (): Promise<VaultStatus> => apiClient.get('/privacy/vault/status')

export const vaultLinkIsDown = (): boolean => !networkService.getStatus() || !browserIsOnline()

export const usePrivacyVaultStore = create<PrivacyVaultStore>()((set, get) => ({
  ...LOCKED,
  status: null,
  initError: null,

  init: async () => {
    const userId = currentUserId()
    try {
      const status = await fetchVaultStatus()
      // Another user may have signed in while the request was running.
      if (currentUserId() !== userId) return
      get().updateStatus(status)
    } catch (failure) {
      if (currentUserId() !== userId) return
      appLogger.error('[PrivacyVault] 状态初始化失败', { error: failureText(failure) })
      const initError = vaultLinkIsDown() ? '当前网络不可用，隐私空间需要联网加载' : '隐私空间状态加载失败，请重试'
      set({ initError, status: get().status ?? readKeptStatus() })
    }
    if (!get().vaultToken) keyValueStore.remove(OLD_TOKEN_KEY)
  },

  setToken: (vaultToken, lifetimeSeconds = 1800) => {
    const now = Date.now()
    const unlocked = hasVaultMasterKey()
    set({ vaultToken, unlocked, unlockedAt: now, expiresAt: now + lifetimeSeconds * 1000 })
  },

  updateStatus: (status) => {
    userStore.write(STATUS_KEY, JSON.stringify({ userId: currentUserId(), status }))
    set({ status, initError: null })
  },

  touch: () => {
    if (get().unlocked) set({ unlockedAt: Date.now() })
  },

  isExpired: () => {
    const { expiresAt } = get()
    return expiresAt !== null && Date.now() > expiresAt
  },

  isIdleLocked: () => {
    const { unlocked, unlockedAt } = get()
    return unlocked && unlockedAt !== null && Date.now() - unlockedAt > IDLE_MS
  },

  clear: () => {
    keyValueStore.remove(OLD_TOKEN_KEY)
    clearVaultMasterKey()
    window.dispatchEvent(new Event('vault:locked'))
    set(LOCKED)
  },
}))

// The next user must not see this user's space or its unlock method.
onSessionEnd('vault', () => {
  usePrivacyVaultStore.getState().clear()
  usePrivacyVaultStore.setState({ status: null, initError: null })
})

const currentUserId = (): string | null => keyValueStore.read('userId')

function readKeptStatus(): VaultStatus | null {
  try {
    const kept = JSON.parse(userStore.read(STATUS_KEY) ?? 'null') as { userId: unknown; status?: VaultStatus } | null
    return kept?.userId === currentUserId() ? (kept.status ?? null) : null
  } catch {
    return null
  }
}

export const getVaultToken = (): string | null => usePrivacyVaultStore.getState().vaultToken

export function requireVaultToken(): string {
  const token = getVaultToken()
  if (!token) throw new Error('隐私空间未解锁或已过期，请重新解锁')
  return token
}

/**
 * Updates the status right after the user has set a PIN or pattern here. If the space is locked before the server's
 * next response, the unlock screen must already ask for the new PIN or pattern.
 */
export function noteVaultMethod(method: string): void {
  const { status, updateStatus } = usePrivacyVaultStore.getState()
  updateStatus({ ...status, enabled: true, methods: [method] })
}
