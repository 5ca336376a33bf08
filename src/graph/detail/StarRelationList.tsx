import { ChevronRight } from 'lucide-react'
import { Surface } from '@/ui/overlays/Surface'
import { colorMixAlpha, starTypeColor } from '../stars/starColors'
import { GRAPH_NODE_TYPE_LABELS, GRAPH_RELATION_TYPE_LABELS, NAMELESS_STAR } from '../stars/starLabels'
import type { StarRelation } from './starRelations'

interface StarRelationListProps {
  relations: readonly StarRelation[]
  onOpenPeer: (peer: StarRelation['peer']) => void
}

export function StarRelationList({ relations, onOpenPeer }: StarRelationListProps) {
  if (!relations.length) return <p className="py-6 text-center text-sm text-muted-foreground">还没有关联的岚汐</p>
  return (
    <Surface className="overflow-hidden rounded-card">
      <ul className="divide-y divide-border">
        {relations.map(({ id, relationType, strength, outgoing, peer }) => {
          const color = starTypeColor(peer.type)
          const percent = Math.round(100 * Math.min(1, Math.max(0, strength || 0)))
          return (
            <li key={id}>
              <button
                type="button"
                onClick={() => onOpenPeer(peer)}
                className="flex min-h-16 w-full items-center gap-3.5 py-2 pr-3 pl-4 text-left -outline-offset-2 transition-colors hover:bg-fill"
              >
                <span
                  aria-hidden
                  className="size-2.5 shrink-0 rounded-full"
                  style={{ background: color, boxShadow: `0 0 .625rem ${colorMixAlpha(color, 60)}` }}
                />
                <span className="min-w-0 grow">
                  <span className="block text-xs text-muted-foreground">
                    {outgoing ? '指向' : '来自'} · {GRAPH_RELATION_TYPE_LABELS[relationType] ?? relationType}
                  </span>
                  <b className="block truncate text-sm font-semibold">{peer.name || NAMELESS_STAR}</b>
                </span>
                <span className="grid w-18 shrink-0 gap-1.5 text-right text-xs text-muted-foreground">
                  {GRAPH_NODE_TYPE_LABELS[peer.type] ?? peer.type}
                  <span
                    role="img"
                    aria-label={`强度 ${percent}%`}
                    className="h-1 overflow-hidden rounded-full bg-fill-hover"
                  >
                    <span className="block h-full rounded-full" style={{ width: `${percent}%`, background: color }} />
                  </span>
                </span>
                <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
              </button>
            </li>
          )
        })}
      </ul>
    </Surface>
  )
}
