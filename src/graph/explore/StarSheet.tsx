import type { GraphNode } from '@/services/GraphApi'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { starDomainColor } from '../stars/starColors'
import { StarFigures } from '../stars/StarFigures'
import { starGrowthPercent, starLevelTier, starLevelTierLabel } from '../stars/starGrowth'
import { GRAPH_NODE_TYPE_LABELS, NAMELESS_STAR, starDomainForNodeType } from '../stars/starLabels'

interface StarSheetProps {
  star: GraphNode | undefined
  onClose: () => void
  onOpen: (star: GraphNode) => void
}

/** A summary of the selected star. */
export function StarSheet({ star, onClose, onOpen }: StarSheetProps) {
  if (!star) return null
  const { name, type, content, level = 0, growth, maxGrowth, mentionCount = 0 } = star
  const domain = starDomainForNodeType(type)
  const color = starDomainColor(domain)
  return (
    <BottomSheet
      open
      onClose={onClose}
      title={name || NAMELESS_STAR}
      subtitle={
        <span className="flex items-center gap-1.5">
          <span aria-hidden className="size-2 rounded-full" style={{ background: color }} />
          {domain} · {GRAPH_NODE_TYPE_LABELS[type] ?? type}
        </span>
      }
      footer={
        <Button className="grow" onClick={() => onOpen(star)}>
          查看详情
        </Button>
      }
    >
      {content && <p className="text-sm wrap-anywhere">{content}</p>}
      <StarFigures
        className="pt-5 pb-4"
        figures={[
          { label: '等级', value: `Lv.${level}`, color },
          { label: '成长', value: `${starGrowthPercent(growth, maxGrowth)}%` },
          { label: '提及', value: String(mentionCount) },
        ]}
      />
      <p className="text-center text-xs text-muted-foreground">
        {starLevelTierLabel(starLevelTier(level, mentionCount))}
      </p>
    </BottomSheet>
  )
}
