import { isNotFound } from '@/core/http/ApiError'
import { readLocalFirst, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GraphApi, type GraphNodeDetail, type GraphVisualization } from '@/services/GraphApi'

/** Resolves to `null` if the server has no such star. */
async function nullIfGone<T>(request: Promise<T>): Promise<T | null> {
  try {
    return await request
  } catch (failure) {
    if (isNotFound(failure)) return null
    throw failure
  }
}

/** A star with its relations. `null` means that the server has no such star. */
export const useProfileNode = (id: string | undefined, enabled = true) =>
  useLocalFirstQuery<GraphNodeDetail | null>({
    key: ['profile', 'node', { id: id ?? '' }],
    schema: 1,
    enabled: !!id && enabled,
    fetcher: () => nullIfGone(GraphApi.getNode(id!)),
  })

const SUBGRAPH_DEPTH = 2

/** A star with the stars around it. `null` means that the server has no such star. */
const subgraphOf = (nodeId: string): LocalFirstQuery<GraphVisualization | null> => ({
  key: ['profile', 'subgraph', { nodeId, depth: SUBGRAPH_DEPTH }],
  schema: 1,
  fetcher: () => nullIfGone(GraphApi.getSubgraph(nodeId, SUBGRAPH_DEPTH)),
})
export const useProfileSubgraph = (nodeId: string) => useLocalFirstQuery(subgraphOf(nodeId))

/** Returns false if the stars around this one aren't cached. */
export const isSubgraphCached = async (nodeId: string): Promise<boolean> =>
  (await readLocalFirst(subgraphOf(nodeId))).data !== undefined

export const useProfileVisualization = () =>
  useLocalFirstQuery<GraphVisualization>({
    key: ['profile', 'visualization'],
    schema: 1,
    policy: { isLarge: true },
    fetcher: () => GraphApi.getVisualization(),
  })
