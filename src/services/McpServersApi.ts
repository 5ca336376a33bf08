import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { asks, makes, sets } from '@/core/http/writes'
import { changing } from '@/localdata/queryCache/recordsChanged'
import { changingOne, removing } from '@/localdata/queryCache/takeOutOfCopies'

export type McpAuthType = 'bearer' | 'none'

interface McpTool {
  name: string
  description: string
}

/** A server whose tools the assistant may use. Its token never comes back. */
export interface McpServer {
  id: string
  name: string
  url: string
  authType: McpAuthType
  hasToken: boolean
  enabled: boolean
  tools: McpTool[]
  toolCount: number
  /** Absent until it was tried. */
  lastProbeOk?: boolean
  lastProbeError?: string
}

export interface McpProbeResult {
  ok: boolean
  toolCount?: number
  tools?: McpTool[]
  error?: string
}

interface McpTarget {
  url: string
  authType: McpAuthType
  token?: string
}

export interface McpServerInput extends McpTarget {
  /** Sent again with the same one, a server is added only once. */
  clientId?: string
  name: string
}

const pathOf = (id: string) => `/mcp-servers/${pathSegment(id)}`

/** What a try says of the server, which its list shows too. */
const probing = (id: string, probe: Promise<McpProbeResult>): Promise<McpProbeResult> =>
  changingOne(probe, 'mcp-servers', id, ({ ok, error }) => ({ lastProbeOk: ok, lastProbeError: error }))

export const McpServersApi = {
  list: () => apiClient.get<McpServer[]>('/mcp-servers'),
  create: (server: McpServerInput) => changing(makes.post<McpServer>('/mcp-servers', server), 'mcp-servers'),
  update: async (id: string, changes: Partial<McpServerInput> | { enabled: boolean }) =>
    changingOne(sets.patch<McpServer>(pathOf(id), changes), 'mcp-servers', id),
  remove: async (id: string) => removing(deleteOnce(pathOf(id)), 'mcp-servers', id),
  probe: async (id: string) => probing(id, asks.post(`${pathOf(id)}/probe`)),
  /** Tries out what is not saved. */
  probeConfig: (target: McpTarget) => asks.post<McpProbeResult>('/mcp-servers/probe', target),
  refreshTools: async (id: string) => probing(id, sets.post(`${pathOf(id)}/tools/refresh`)),
}
