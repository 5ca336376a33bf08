import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { assertOk } from '@/core/http/typedApiClient'
import { queries, sets } from '@/core/http/writes'
import { removeStarFromCopies, renameStarInCopies } from './starCopies'

/** A star of the graph: a person, place, interest or event in the user's life. */
export interface GraphNode {
  id: string
  name: string
  type: string
  content?: string
  level?: number
  /** 0 to 1, like the strength of a relation. */
  importance?: number
  mentionCount?: number
  firstMentioned?: string
  lastMentioned?: string
  growth?: number
  maxGrowth?: number
}

export interface GraphEdge {
  id: string
  source: string
  target: string
  strength: number
}

export interface GraphVisualization {
  nodes: GraphNode[]
  edges: GraphEdge[]
}

type NeighbourStar = Pick<GraphNode, 'id' | 'name' | 'type'> & Partial<GraphNode>

export interface GraphRelation {
  id: string
  relationType: string
  strength: number
  createdAt: string
  /** The other star of an outgoing relation. */
  toNode?: NeighbourStar
  /** The other star of an incoming relation. */
  fromNode?: NeighbourStar
}

export interface GraphNodeDetail {
  node: GraphNode
  outgoingRelations: GraphRelation[]
  incomingRelations: GraphRelation[]
}

/** A record from which the server learned something about a star. */
export interface StarEvidence {
  /** "state": the star's state has changed. "legacy": the record belonged to a star that was merged into this one. */
  kind: string
  sourceType: string
  sourceId: string
  observedAt: string
  quote?: string
  claim?: string
  /** Unique among the evidence of one star. */
  revision: string | number
}

/** Steps with a `nodeId` are stars. The steps between them are relations. */
export interface GraphPath {
  path: { nodeId?: string; [field: string]: unknown }[]
  length: number
}

/**
 * What the graph knows about the user. `updateUserInfo` takes the whole record, so also send the fields that your page
 * doesn't show.
 */
export interface GraphUserInfo {
  gender?: string
  /** YYYY-MM-DD or empty. */
  birthday?: string
  zodiac?: string
  occupation?: string
  location?: string
  bio?: string
  [field: string]: unknown
}

type Body = Record<string, unknown>

const node = (id: string): string => `/graph/nodes/${pathSegment(id)}`
const relation = (id: string): string => `/graph/relations/${pathSegment(id)}`

/** The people, places, interests and events of the user's life, and the relations between them. */
export const GraphApi = {
  getOverview: () => apiClient.get('/graph/overview'),
  getVisualization: () => apiClient.get<GraphVisualization>('/graph/visualization'),
  getNodes: (filter?: { query?: string; limit?: number; [field: string]: unknown }) =>
    apiClient.get<GraphNode[]>('/graph/nodes', filter),
  getNode: async (id: string) => apiClient.get<GraphNodeDetail>(node(id)),
  getSubgraph: async (id: string, depth = 2) => apiClient.get<GraphVisualization>(`${node(id)}/subgraph`, { depth }),
  getEvidence: async (id: string) => apiClient.get<StarEvidence[]>(`${node(id)}/evidence`),
  createNode: (body: Body) => sets.post('/graph/nodes', body),
  updateNode: async (id: string, changes: Pick<GraphNode, 'name' | 'content'>): Promise<void> => {
    await sets.put(node(id), changes)
    await renameStarInCopies(id, changes)
  },
  deleteNode: async (id: string): Promise<void> => {
    await deleteOnce(node(id))
    await removeStarFromCopies(id)
  },
  createRelation: (body: Body) => sets.post('/graph/relations', body),
  updateRelation: async (id: string, body: Body) => sets.put(relation(id), body),
  deleteRelation: async (id: string) => deleteOnce(relation(id)),

  getProfileSummary: () => apiClient.get('/graph/profile-summary'),
  getRelevantNodes: (query: string, limit?: number) => apiClient.get('/graph/relevant', { query, limit }),
  getUserInfo: () => apiClient.get<GraphUserInfo>('/graph/user-info'),
  /** Completes even if the app is closed meanwhile. */
  updateUserInfo: async (info: GraphUserInfo): Promise<void> =>
    assertOk(await sets.PUT('/graph/user-info', { body: info, keepalive: true })),
  extractFromText: (content: string, sourceType: string, sourceId: string) =>
    queries.post('/graph/extract', { content, sourceType, sourceId }),
  mergeSimilarNodes: () => sets.post('/graph/merge-similar'),
  getPath: (from: string, to: string) => apiClient.get<GraphPath>('/graph/path', { from, to }),
  getInsights: () => apiClient.get('/graph/insights'),
  getTimeline: () => apiClient.get('/graph/timeline'),
  getGrowthSummary: () => apiClient.get('/graph/growth-summary'),
}
