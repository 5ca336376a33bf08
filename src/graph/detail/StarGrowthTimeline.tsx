import type { CSSProperties } from 'react'
import { formatDateKey } from '@/core/text/dateTexts'
import type { GraphNode } from '@/services/GraphApi'
import { colorMixAlpha } from '../stars/starColors'
import { buildTimeline, type StarRelation } from './starRelations'

interface StarGrowthTimelineProps {
  star: GraphNode
  relations: readonly StarRelation[]
  color: string
}

export function StarGrowthTimeline({ star, relations, color }: StarGrowthTimelineProps) {
  const events = buildTimeline(star, relations)
  if (!events.length) return <p className="py-6 text-center text-sm text-muted-foreground">暂无成长记录</p>
  const dot = { background: color, boxShadow: `0 0 0 .25rem ${colorMixAlpha(color, 20)}` } as CSSProperties
  return (
    <section>
      <p className="text-xs text-muted-foreground">基于岚汐记录还原</p>
      <ol className="pt-3">
        {events.map(({ key, date, title, description }) => (
          <li key={key} className="group relative pb-4 pl-7 text-sm last:pb-0">
            <span aria-hidden className="absolute top-[7px] left-1 size-2 rounded-full" style={dot} />
            <span aria-hidden className="absolute top-[23px] -bottom-px left-[7.5px] w-px bg-input group-last:hidden" />
            <span className="flex justify-between gap-3">
              <b className="font-semibold">{title}</b>
              <time className="shrink-0 text-xs leading-5.5 text-muted-foreground tabular-nums">
                {formatDateKey(date).replaceAll('-', '.')}
              </time>
            </span>
            <p className="text-xs wrap-anywhere text-muted-foreground">{description}</p>
          </li>
        ))}
      </ol>
    </section>
  )
}
