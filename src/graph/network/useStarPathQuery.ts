/*
 * Looks up the path between two stars and keeps the outcome as a `Route`; a separate pure function
 * turns a found path into a highlight. `findPath` shows the loading state, waits for `askPath`,
 * then stores a path or a message. A run counter drops responses that a newer search or `clear`
 * has overtaken.
 */
import { useRef, useState } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { GraphApi, type GraphEdge, type GraphNode } from '@/services/GraphApi'
import type { PathHighlight } from '../canvas/GraphPicture'

interface FoundPath {
  nodeIds: readonly string[]
  steps: number
}

interface Route {
  target?: Pick<GraphNode, 'id' | 'name'>
  path?: FoundPath
  message?: string
  isLoading?: boolean
}

/** Finds the path from the centre to another star. Only the response for the latest target is used. */
export function useStarPathQuery(centreId: string) {
  const [held, setHeld] = useState<{ centreId: string; route: Route }>({ centreId, route: {} })
  const run = useRef(0)
  // A route counts only for the centre it was stored with, so a new centre starts empty without an
  // effect. A late response still stores the old centre's id and stays hidden.
  const route = held.centreId === centreId ? held.route : {}
  const show = (next: Route) => setHeld({ centreId, route: next })

  const findPath = async (target: Pick<GraphNode, 'id' | 'name'>) => {
    if (!networkStatusMonitor.canRequest()) {
      show({ ...route, message: '路径查询需要联网，请连网后重试' })
      return
    }
    const own = ++run.current
    show({ target, isLoading: true })
    const answer = await askPath(centreId, target.id)
    if (own === run.current) show({ target, ...answer })
  }
  const clear = () => {
    run.current += 1
    show({})
  }
  return { route, findPath, clear }
}

async function askPath(from: string, to: string): Promise<Pick<Route, 'path' | 'message'>> {
  try {
    const answer = await GraphApi.getPath(from, to)
    if (!answer?.path?.length || !answer.length) return { message: '两者之间暂无关联路径' }
    // The empty array makes `flatMap` drop entries without a `nodeId`.
    const nodeIds = answer.path.flatMap(({ nodeId }) => nodeId ?? [])
    return { path: { nodeIds, steps: answer.length } }
  } catch (failure) {
    appLogger.error('[Graph] Failed to find path', { error: failureText(failure) })
    return { message: '路径查询失败，请稍后重试' }
  }
}

/** Returns the stars of the path and the relations between them. */
export function highlightPath({ nodeIds }: FoundPath, edges: readonly GraphEdge[]): PathHighlight {
  // Holds each pair of neighbours in both directions: a, b, c gives `a b`, `b a`, `b c` and `c b`.
  // Because of the `slice`, `nodeIds[at]` is the star before `id`.
  const steps = new Set(nodeIds.slice(1).flatMap((id, at) => [`${nodeIds[at]} ${id}`, `${id} ${nodeIds[at]}`]))
  const between = edges.filter(({ source, target }) => steps.has(`${source} ${target}`))
  return { nodeIds: new Set(nodeIds), edgeIds: new Set(between.map(({ id }) => id)) }
}
