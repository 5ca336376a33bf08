import { useEffect } from 'react'
import { isNotFound } from '@/core/http/ApiError'
import { readLocalFirst, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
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

/** The kinds of records from which the server computes the stars. */
const SOURCES = ['diaries', 'notes', 'goals', 'habits']

/** A star with its relations. `null` means that the server has no such star. */
export function useProfileNode(id: string | undefined, isWanted = true) {
  const enabled = !!id && isWanted
  const star = useLocalFirstQuery<GraphNodeDetail | null>({
    key: ['profile', 'node', { id: id ?? '' }],
    schema: 1,
    // Reloaded at each visit, because another device may have renamed or deleted the star.
    policy: { eachVisit: true },
    enabled,
    fetcher: () => nullIfGone(GraphApi.getNode(id!)),
  })
  const { refresh } = star
  // In the detail pane, the star stays open while the user deletes one of its records beside it.
  useEffect(() => {
    if (!enabled) return undefined
    return subscribeLocalFirstInvalidation((namespace, haveRecordsChanged) => {
      if (haveRecordsChanged && SOURCES.includes(namespace)) void refresh()
    })
  }, [enabled, refresh])
  return star
}

const SUBGRAPH_DEPTH = 2

/** A star with the stars around it. `null` means that the server has no such star. */
const subgraphOf = (nodeId: string): LocalFirstQuery<GraphVisualization | null> => ({
  key: ['profile', 'subgraph', { nodeId, depth: SUBGRAPH_DEPTH }],
  schema: 1,
  // Reloaded at each visit. Otherwise a star's own page would already show a relation that is missing here.
  policy: { eachVisit: true },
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
    // Reloaded at each visit: a diary written a minute ago may already have a star, which the cached graph doesn't
    // contain.
    policy: { eachVisit: true, isLarge: true },
    fetcher: () => GraphApi.getVisualization(),
  })
