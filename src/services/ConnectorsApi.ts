import { apiClient } from '@/core/http/apiClient'
import { unlessGone } from '@/core/http/ApiError'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'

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

/** Of the credentials only the names come back. */
export interface ConnectorConnection {
  id: string
  vendor: string
  name: string
  enabled: boolean
  /** Absent until it was tried. */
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
  create: (connection: { vendor: string; name: string; credentials: Credentials }) =>
    apiClient.post('/connectors', connection),
  update: async (id: string, changes: { credentials: Credentials } | { enabled: boolean }) =>
    apiClient.patch(pathOf(id), changes),
  remove: async (id: string) => apiClient.delete(pathOf(id)).catch(unlessGone),
  probe: async (id: string) => apiClient.post<{ ok: boolean; error?: string }>(`${pathOf(id)}/probe`),
  startFeishuOAuth: async (body: { native: boolean; connectionId?: string }, signal: AbortSignal) =>
    unwrapData(await typedApiClient.POST<FeishuOAuthStart>('/connectors/feishu/oauth/start', { body, signal })),
}
