import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { doOnce } from '@/core/http/doOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { changing } from '@/localdata/queryCache/recordsChanged'
import { changingOne } from '@/localdata/queryCache/takeOutOfCopies'

export interface ApiKey {
  id: string
  name: string
  /** False after the key was revoked. */
  isActive: boolean
  createdAt: string
  lastUsedAt?: string
}

/** The answer to a creation. Later answers don't contain `key`. */
export interface CreatedApiKey {
  id: string
  name: string
  key: string
}

/** Keys that give other programs access to the user's records. */
export const ApiKeysApi = {
  list: () => apiClient.get<ApiKey[]>('/api-keys'),
  create: (key: { name: string }, look: () => Promise<undefined>, unknown: string) =>
    changing(
      doOnce(() => apiClient.post<CreatedApiKey>('/api-keys', key), look, unknown),
      'api-keys',
    ),
  revoke: async (id: string) =>
    changingOne(deleteOnce(`/api-keys/${pathSegment(id)}`), 'api-keys', id, () => ({
      isActive: false,
    })),
}
