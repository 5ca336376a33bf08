import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { queries, creates, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterUpdate, refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

export type McpAuthType = 'bearer' | 'none'

interface McpTool {
  name: string
  description: string
}

/** An MCP server whose tools the assistant may use. Its token is never sent back to the app. */
export interface McpServer {
  id: string
  name: string
  url: string
  authType: McpAuthType
  hasToken: boolean
  enabled: boolean
  tools: McpTool[]
  toolCount: number
  /** Absent until the server has been tested. */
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
  /** A repeated request with the same `clientId` adds no second server. */
  clientId?: string
  name: string
}

const pathOf = (id: string) => `/mcp-servers/${pathSegment(id)}`

/** Waits for the test of an MCP server, and writes the result into the cached list of servers. */
const probing = (id: string, probe: Promise<McpProbeResult>): Promise<McpProbeResult> =>
  refreshAfterUpdate(probe, 'mcp-servers', id, ({ ok, error }) => ({ lastProbeOk: ok, lastProbeError: error }))

export const McpServersApi = {
  list: () => apiClient.get<McpServer[]>('/mcp-servers'),
  create: (server: McpServerInput) => refreshAfter(creates.post<McpServer>('/mcp-servers', server), 'mcp-servers'),
  update: async (id: string, changes: Partial<McpServerInput> | { enabled: boolean }) =>
    refreshAfterUpdate(sets.patch<McpServer>(pathOf(id), changes), 'mcp-servers', id),
  remove: async (id: string) => refreshAfterDelete(deleteOnce(pathOf(id)), 'mcp-servers', id),
  probe: async (id: string) => probing(id, queries.post(`${pathOf(id)}/probe`)),
  /** Tests a configuration that isn't saved yet. */
  probeConfig: (target: McpTarget) => queries.post<McpProbeResult>('/mcp-servers/probe', target),
  refreshTools: async (id: string) => probing(id, sets.post(`${pathOf(id)}/tools/refresh`)),
}
