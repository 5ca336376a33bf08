import { ChevronRight } from 'lucide-react'
import { useToday } from '@/core/activity/useToday'
import type { DiaryEntry } from '@/services/DiariesApi'
import { VelmorineConstellation } from '@/ui/icons/brandIcons'
import { Card } from '@/ui/page/Card'
import { insightSummary, insightTimeLabel, insightTitle } from './insightText'

interface StarInsightCardProps {
  insight: DiaryEntry
  onOpen: (id: string) => void
}

export function StarInsightCard({ insight, onOpen }: StarInsightCardProps) {
  const { id, content, date } = insight
  const title = insightTitle(content)
  const summary = insightSummary(content)
  const time = insightTimeLabel(date, useToday())
  return (
    <Card
      aria-label={`${title}（星图洞察）`}
      onClick={() => onOpen(id)}
      className="flex h-full flex-col @4xl:px-5 @4xl:pt-4.5"
    >
      <p className="flex items-center justify-between gap-3 text-xs text-muted-foreground">
        <span
          title="本内容由 AI 整理生成"
          className="inline-flex h-5 items-center rounded-inner bg-primary-soft px-1.5 text-2xs font-semibold text-primary"
        >
          星图洞察
        </span>
        {time && (
          <time dateTime={date} className="tabular-nums">
            {time}
          </time>
        )}
      </p>
      <h2 className="line-clamp-2 pt-2.5 text-lg font-semibold text-pretty">{title}</h2>
      {summary && <p className="mt-1 line-clamp-2 text-sm text-pretty text-muted-foreground">{summary}</p>}
      <p className="mt-auto pt-3 text-xs text-muted-foreground">
        <span className="flex items-center gap-1.5 border-t border-border pt-2.5">
          <VelmorineConstellation tone="mono" size={18} aria-hidden />
          <span className="grow">查看完整星图</span>
          <ChevronRight size={14} aria-hidden />
        </span>
      </p>
    </Card>
  )
}
