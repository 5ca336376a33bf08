import { isNotFound } from '@/core/http/ApiError'
import { readLocalFirst, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GraphApi, type GraphNodeDetail, type GraphVisualization } from '@/services/GraphApi'

/** A star with its relations. `null` means that the server has no such star. */
export const useProfileNode = (id: string | undefined, enabled = true) =>
  useLocalFirstQuery<GraphNodeDetail | null>({
    key: ['profile', 'node', { id: id ?? '' }],
    schema: 1,
    // Reloaded at each visit, because another device may have renamed or deleted the star.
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

/** A star with the stars around it. */
const subgraphOf = (nodeId: string): LocalFirstQuery<GraphVisualization> => ({
  key: ['profile', 'subgraph', { nodeId, depth: SUBGRAPH_DEPTH }],
  schema: 1,
  // Reloaded at each visit. Otherwise a star's own page would already show a relation that is missing here.
  policy: { eachVisit: true },
  fetcher: () => GraphApi.getSubgraph(nodeId, SUBGRAPH_DEPTH),
})
export const useProfileSubgraph = (nodeId: string) => useLocalFirstQuery(subgraphOf(nodeId))

/** Returns false if the stars around this one aren't cached. */
export const isSubgraphCached = async (nodeId: string): Promise<boolean> =>
  (await readLocalFirst(subgraphOf(nodeId))).data !== undefined

export const useProfileVisualization = () =>
  useLocalFirstQuery<GraphVisualization>({
    key: ['profile', 'visualization'],
    schema: 1,
    // Reloaded at each visit: a diary written a minute ago may already have a star, which the cached graph doesn't
    // contain.
    policy: { eachVisit: true, isLarge: true },
    fetcher: () => GraphApi.getVisualization(),
  })
