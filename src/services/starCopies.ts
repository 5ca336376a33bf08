import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/letCopiesAge'
import { changeQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import type { GraphEdge, GraphNode, GraphNodeDetail, GraphRelation } from './GraphApi'

type Payload = Partial<GraphNodeDetail> & { nodes?: GraphNode[]; edges?: GraphEdge[] }

/** Every kept answer that shows the star follows at once, also on screens that are open; the server is asked after that. */
async function changeCopies(change: (payload: Payload) => unknown): Promise<void> {
  // First: an answer on its way still knows the star as it was.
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
