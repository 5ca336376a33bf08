import type { GraphNode, GraphNodeDetail } from '@/services/GraphApi'
import { GRAPH_RELATION_TYPE_LABELS, NAMELESS_STAR } from '../stars/starLabels'

type Peer = Pick<GraphNode, 'id' | 'name' | 'type'>

/** A relation, seen from the displayed star. */
export interface StarRelation {
  id: string
  relationType: string
  strength: number
  createdAt: string
  /** The relation starts at the displayed star. */
  outgoing: boolean
  peer: Peer
}

export function buildStarRelations(detail: GraphNodeDetail | null | undefined): StarRelation[] {
  const { outgoingRelations = [], incomingRelations = [] } = detail ?? {}
  return [
    ...outgoingRelations.map((relation) => ({ ...relation, outgoing: true, peer: relation.toNode })),
    ...incomingRelations.map((relation) => ({ ...relation, outgoing: false, peer: relation.fromNode })),
  ].flatMap(({ id, relationType, strength, createdAt, outgoing, peer }) =>
    peer ? { id, relationType, strength, createdAt, outgoing, peer } : [],
  )
}

export function pickRelatedPeers(relations: readonly StarRelation[], max = 5): Peer[] {
  const peers = new Map(relations.map(({ peer }) => [peer.id, peer]))
  return [...peers.values()].slice(0, max)
}

export interface TimelineEvent {
  key: string
  date: number
  title: string
  description: string
}

/** The history of a star according to its records, oldest first. */
export function buildTimeline(star: GraphNode, relations: readonly StarRelation[]): TimelineEvent[] {
  const first = Date.parse(star.firstMentioned ?? '')
  const last = Date.parse(star.lastMentioned ?? '')
  const { mentionCount = 0 } = star
  const events = [
    { key: 'first', date: first, title: '首次出现', description: '这颗岚汐第一次被记录' },
    ...relations.map(({ id, createdAt, relationType, peer }) => ({
      key: id,
      date: Date.parse(createdAt),
      title: GRAPH_RELATION_TYPE_LABELS[relationType] ?? '建立了关系',
      description: `与「${peer.name || NAMELESS_STAR}」`,
    })),
    ...(mentionCount > 1 && last > first
      ? [{ key: 'last', date: last, title: '最近提及', description: `累计提及 ${mentionCount} 次` }]
      : []),
  ]
  return events.filter(({ date }) => !Number.isNaN(date)).sort((a, b) => a.date - b.date)
}
