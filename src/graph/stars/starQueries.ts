import { isNotFound } from '@/core/http/ApiError'
import { readLocalFirst, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GraphApi, type GraphNodeDetail, type GraphVisualization } from '@/services/GraphApi'

const FIVE_MINUTES = { ttlMs: 300_000 }

/** One star with its relations; null is the server's word that there is no such star. */
export const useProfileNode = (id: string | undefined, enabled = true) =>
  useLocalFirstQuery<GraphNodeDetail | null>({
    key: ['profile', 'node', { id: id ?? '' }],
    schema: 1,
    // It may have been renamed or deleted on another device.
    policy: { eachVisit: true },
    enabled: !!id && enabled,
    fetcher: async () => {
      try {
        return await GraphApi.getNode(id!)
      } catch (failure) {
        if (isNotFound(failure)) return null
        throw failure
      }
    },
  })

const SUBGRAPH_DEPTH = 2

/** A star's neighbourhood. */
const subgraphOf = (nodeId: string): LocalFirstQuery<GraphVisualization> => ({
  key: ['profile', 'subgraph', { nodeId, depth: SUBGRAPH_DEPTH }],
  schema: 1,
  policy: FIVE_MINUTES,
  fetcher: () => GraphApi.getSubgraph(nodeId, SUBGRAPH_DEPTH),
})
export const useProfileSubgraph = (nodeId: string) => useLocalFirstQuery(subgraphOf(nodeId))

/** False where the neighbourhood would have to be asked for. */
export const isSubgraphKept = async (nodeId: string): Promise<boolean> =>
  (await readLocalFirst(subgraphOf(nodeId))).data !== undefined

export const useProfileVisualization = () =>
  useLocalFirstQuery<GraphVisualization>({
    key: ['profile', 'visualization'],
    schema: 1,
    // A diary of a minute ago has its star already: the copy from before would hide it.
    policy: { eachVisit: true, isLarge: true },
    fetcher: () => GraphApi.getVisualization(),
  })
