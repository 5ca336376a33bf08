import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { changeQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import type { GraphEdge, GraphNode, GraphNodeDetail, GraphRelation } from './GraphApi'

type Payload = Partial<GraphNodeDetail> & { nodes?: GraphNode[]; edges?: GraphEdge[] }

/**
 * Applies a change of a star (an entry of the star graph) to the cached responses, so that open screens show it at
 * once. The screens then load the data from the server again.
 */
async function changeCopies(change: (payload: Payload) => unknown): Promise<void> {
  // Must come first: it discards responses that are still on their way and contain the old star.
  recordsChanged('profile')
  await changeQueryCacheNamespace('profile', (payload) =>
    payload && typeof payload === 'object' ? change(payload) : payload,
  )
  notifyLocalFirstInvalidation('profile')
}

export function renameStarInCopies(id: string, changes: Pick<GraphNode, 'name' | 'content'>): Promise<void> {
  const follow = <Star extends { id: string }>(star: Star): Star => (star.id === id ? { ...star, ...changes } : star)
  const followEnds = (relations: GraphRelation[] = []) =>
    relations.map((relation) => ({
      ...relation,
      ...(relation.toNode && { toNode: follow(relation.toNode) }),
      ...(relation.fromNode && { fromNode: follow(relation.fromNode) }),
    }))
  return changeCopies((payload) => {
    if (payload.nodes) return { ...payload, nodes: payload.nodes.map(follow) }
    const { node, outgoingRelations, incomingRelations } = payload
    if (!node) return payload
    return {
      ...payload,
      node: follow(node),
      outgoingRelations: followEnds(outgoingRelations),
      incomingRelations: followEnds(incomingRelations),
    }
  })
}

export const removeStarFromCopies = (id: string): Promise<void> =>
  changeCopies((payload) => {
    const { nodes, edges = [], node, outgoingRelations = [], incomingRelations = [] } = payload
    if (nodes)
      return {
        ...payload,
        nodes: nodes.filter((star) => star.id !== id),
        edges: edges.filter(({ source, target }) => source !== id && target !== id),
      }
    if (!node) return payload
    if (node.id === id) return null
    return {
      ...payload,
      outgoingRelations: outgoingRelations.filter(({ toNode }) => toNode?.id !== id),
      incomingRelations: incomingRelations.filter(({ fromNode }) => fromNode?.id !== id),
    }
  })
