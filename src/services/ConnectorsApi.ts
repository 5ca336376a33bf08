import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { unwrapData } from '@/core/http/typedApiClient'
import { writeOnce } from '@/core/http/writeOnce'
import { queries, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterUpdate, refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

interface ConnectorCredentialField {
  key: string
  label: string
  required: boolean
  secret: boolean
  placeholder: string
  hint?: string
}

/** A platform that the user can connect with. */
export interface ConnectorVendor {
  vendor: string
  name: string
  description: string
  credentialFields: ConnectorCredentialField[]
  tools: { name: string }[]
  feishuOAuth?: boolean
}

/** The server never returns the credentials, only the names of those that are set (`configuredFields`). */
export interface ConnectorConnection {
  id: string
  vendor: string
  name: string
  enabled: boolean
  /** Absent until the connection has been tested. */
  lastProbeOk?: boolean
  lastProbeError?: string
  allowedTools?: string[]
  configuredFields: string[]
}

export type Credentials = Readonly<Record<string, string>>

export interface FeishuOAuthStart {
  url: string
  appLink: string
  /** Seconds. */
  expiresIn: number
}

const pathOf = (id: string) => `/connectors/${pathSegment(id)}`

export const ConnectorsApi = {
  listVendors: () => apiClient.get<ConnectorVendor[]>('/connectors/vendors'),
  list: () => apiClient.get<ConnectorConnection[]>('/connectors'),
  /** If the response is lost, the new connection is found by its name, which is unique within a platform. */
  create: (connection: { vendor: string; name: string; credentials: Credentials }) => {
    const isOwn = ({ vendor, name }: ConnectorConnection) => vendor === connection.vendor && name === connection.name
    const creating = writeOnce(
      () => apiClient.post('/connectors', connection),
      async () => (await ConnectorsApi.list()).some(isOwn),
    )
    return refreshAfter(creating, 'connectors')
  },
  update: async (id: string, changes: { credentials: Credentials } | { enabled: boolean }) =>
    refreshAfterUpdate(sets.patch(pathOf(id), changes), 'connectors', id, () => ('enabled' in changes ? changes : {})),
  remove: async (id: string) => refreshAfterDelete(deleteOnce(pathOf(id)), 'connectors', id),
  probe: async (id: string) =>
    refreshAfterUpdate(
      queries.post<{ ok: boolean; error?: string }>(`${pathOf(id)}/probe`),
      'connectors',
      id,
      ({ ok, error }) => ({ lastProbeOk: ok, lastProbeError: error }),
    ),
  startFeishuOAuth: async (body: { native: boolean; connectionId?: string }, signal: AbortSignal) =>
    unwrapData(await queries.POST<FeishuOAuthStart>('/connectors/feishu/oauth/start', { body, signal })),
  /** `code` comes from the authorisation page. Repeated requests with the same code create only one connection. */
  finishFeishuOAuth: (code: string) =>
    refreshAfter(sets.post('/connectors/feishu/oauth/finish', { code }), 'connectors'),
}
