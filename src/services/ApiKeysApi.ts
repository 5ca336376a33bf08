import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterUpdate } from '@/localdata/queryCache/removeFromCache'

export interface ApiKey {
  id: string
  name: string
  /** False after the key was revoked. */
  isActive: boolean
  createdAt: string
  lastUsedAt?: string
}

/** A new key. Only this response contains the `key` itself, so the user has to copy it now. */
export interface CreatedApiKey {
  id: string
  name: string
  key: string
}

/** Keys that give other programs access to the user's records. */
export const ApiKeysApi = {
  list: () => apiClient.get<ApiKey[]>('/api-keys'),
  create: (key: { name: string }, look: () => Promise<undefined>, unknown: string) =>
    refreshAfter(
      writeOnce(() => apiClient.post<CreatedApiKey>('/api-keys', key), look, unknown),
      'api-keys',
    ),
  revoke: async (id: string) =>
    refreshAfterUpdate(deleteOnce(`/api-keys/${pathSegment(id)}`), 'api-keys', id, () => ({
      isActive: false,
    })),
}
