import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { queries, queued } from '@/core/http/writes'
import type { DriveFolder } from '@/services/driveApi'
import type { VaultKeyEnvelope } from '../keys/masterKeyEnvelope'
import { assertVaultOnline, VAULT, vaultCalls } from './vaultCalls'
import type { VaultFile, VaultFileListPage, VaultFolderListing } from './VaultFile'
import type { VaultSecret } from './VaultSecret'

interface VaultSession {
  token: string
  /** The lifetime of the token in seconds. */
  expiresIn: number
}

interface RecoveryKey {
  recoveryEnvelope: VaultKeyEnvelope
  recoveryCode: string
}

/** `encrypt` moves a file into the private space, `release` moves it out. */
export type VaultTransferKind = 'encrypt' | 'release'

interface StartedUpload {
  key: string
  uploadId: string
}

/** The server deletes everything only if the request contains this word. */
const PURGE_WORD = 'DELETE_ALL_PRIVATE_FILES'
const PURGE_TIMEOUT_MS = 180_000

const file = (id: string) => `/files/${pathSegment(id)}`
const folder = (id: string) => `/folders/${pathSegment(id)}`

async function unlock<T>(path: string, body: object): Promise<VaultSession & T> {
  assertVaultOnline()
  return queries.post(VAULT + path, body)
}

export const VaultApi = {
  // Unlocking and keys
  setupVault: (keys: VaultSecret & RecoveryKey & { keyEnvelope: VaultKeyEnvelope }) =>
    queued.post<unknown>(`${VAULT}/setup`, keys),
  unlockVault: (secret: VaultSecret | { accountPassword: string }) =>
    unlock<{ keyEnvelope?: VaultKeyEnvelope }>('/unlock', secret),
  unlockVaultBiometric: (biometricToken: string, deviceId?: string) =>
    unlock<{ keyEnvelope?: VaultKeyEnvelope; deviceWrappedMk?: string }>('/unlock/biometric', {
      biometricToken,
      deviceId,
    }),
  recoveryUnlock: (code: string) => unlock<{ recoveryEnvelope: VaultKeyEnvelope }>('/recovery/unwrap', { code }),
  getKeys: () => vaultCalls.get<{ keyEnvelope?: VaultKeyEnvelope }>('/keys'),
  /**
   * Replaces the PIN, the pattern or the recovery code. The server also gets the new secret itself, because it checks
   * the secret at the next unlock.
   */
  rewrapKeys: (keys: { keyEnvelope: VaultKeyEnvelope } & (VaultSecret | RecoveryKey)) =>
    vaultCalls.post('/keys/rewrap', keys),
  /** Called before the app has stored the token of the unlock, so the token is a parameter. */
  replaceRecoveryCode: (token: string, keys: { keyEnvelope: VaultKeyEnvelope } & RecoveryKey) =>
    apiClient.postWithVault(`${VAULT}/keys/rewrap`, token, keys),
  /** The space must be unlocked. Otherwise a thief with the phone could add their own fingerprint. */
  setBiometricPreference: (enabled: boolean, publicKey?: string) =>
    vaultCalls.post('/biometric', { enabled, publicKey }),
  registerDeviceKey: (key: { deviceId: string; publicKey: string; wrappedMk: string }) =>
    vaultCalls.post('/device-keys', key),
  removeDeviceKey: (deviceId: string) => vaultCalls.delete(`/device-keys/${pathSegment(deviceId)}`),
  disableVault: () => vaultCalls.post('/disable'),
  disableVaultAndPurge: () =>
    vaultCalls.post<{ deletedFiles: number; deletedFolders: number; removedObjects: number }>(
      '/disable/purge',
      { confirm: PURGE_WORD },
      PURGE_TIMEOUT_MS,
    ),

  // Files and folders
  listVaultFiles: (list: { page: number; pageSize: number; type?: string; folderId?: string }) => {
    const given = Object.entries(list).filter(([, value]) => value !== undefined)
    const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)]))
    return vaultCalls.get<VaultFileListPage>(`/files?${query.toString()}`)
  },
  listPendingFiles: () => vaultCalls.get<VaultFile[]>('/files/pending'),
  listVaultFolders: (parentId?: string | null) =>
    vaultCalls.get<VaultFolderListing>(`/folders${parentId ? `?parentId=${encodeURIComponent(parentId)}` : ''}`),
  createVaultFolder: (name: string, parentId: string | null) =>
    vaultCalls.post<DriveFolder>('/folders', { name, parentId }),
  renameVaultFolder: (id: string, name: string) => vaultCalls.patch(folder(id), { name }),
  deleteVaultFolder: (id: string) => vaultCalls.delete<{ movedFiles: number }>(folder(id)),
  moveVaultFiles: (fileIds: string[], folderId: string | null) =>
    vaultCalls.patch<{ moved: number }>('/files/move', { fileIds, folderId }),
  /** Moving a file into the space requires only the login. To move it out, the space must be unlocked. */
  toggleVaultFile: async (id: string, privacy: boolean) =>
    privacy
      ? queued.post<unknown>(`${VAULT}${file(id)}/toggle`, { privacy })
      : vaultCalls.post(`${file(id)}/toggle`, { privacy }),
  deleteVaultFile: (id: string) => vaultCalls.delete<{ deletedMessageIds?: string[] } | undefined>(file(id)),
  getMigrationStatus: () =>
    vaultCalls.get<{ legacyFiles: number; pendingFiles: number; needsEncryption: boolean }>('/migration/status'),
  runGc: () => vaultCalls.post('/gc/run'),

  // Transfers
  adoptFile: (id: string) => vaultCalls.post<{ companion?: { id: string; encVersion: number } }>(`${file(id)}/adopt`),
  initiateUpload: (id: string, kind: VaultTransferKind) =>
    vaultCalls.post<StartedUpload>(`${file(id)}/${kind}/initiate`),
  completeUpload: (id: string, kind: VaultTransferKind, upload: object) =>
    vaultCalls.post(`${file(id)}/${kind}/complete`, upload),
  /**
   * Tells the server that this device has downloaded the new copy and found the same content in it. The server then
   * deletes the old copy.
   */
  verifyUpload: (id: string, kind: VaultTransferKind, plainSha256: string) =>
    vaultCalls.post(`${file(id)}/${kind}/verify`, { plainSha256 }),
  abortUpload: (id: string, kind: VaultTransferKind, upload: StartedUpload) =>
    vaultCalls.post(`${file(id)}/${kind}/abort`, upload),
}
