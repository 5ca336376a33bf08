import { formatDayHeading } from '@/core/text/dateTexts'
import type { WorkspacePage } from '@/services/workspaceRecords'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import type { RecordSelection, WorkspaceViewData } from '../data/viewData'
import { DayChip } from './DayChip'
import { OverviewBrief } from './OverviewBrief'
import { RecordTimeline } from './RecordTimeline'
import { useDayQuery } from './useDayQuery'

/** Titles of the summary card and of the timeline, by page id. */
const TITLES: Partial<Record<string, { card: string; timeline: string }>> = {
  teacher_overview: { card: '课务手册', timeline: '教学日志' },
  study_overview: { card: '复习手账', timeline: '复习记录' },
  product_overview: { card: '产品工作看板', timeline: '产品动态' },
  developer_overview: { card: '工程控制台', timeline: '工程日志' },
  opc_overview: { card: '一人公司经营台', timeline: '经营日志' },
}

interface OverviewDayViewProps {
  data: WorkspaceViewData
  page: WorkspacePage
  onEdit: (selection: RecordSelection) => void
}

/** The records of one day, or of the seven days up to it. */
export function OverviewDayView({ data, page, onEdit }: OverviewDayViewProps) {
  const shown = useDayQuery(data)
  const { day, today, weekly } = shown
  const titles = TITLES[page.id]
  if (!titles) return null
  return (
    <>
      <OverviewBrief
        id={page.id}
        title={titles.card}
        blocks={page.blocks}
        summary={shown.summary}
        items={shown.items}
        dateLabel={weekly ? '近七天' : formatDayHeading(day, today)}
        onLog={(datasetId) => onEdit({ datasetId })}
      />
      <div className="-mb-2 flex flex-wrap items-center gap-2">
        <h2 className="grow font-semibold">{weekly ? '近七天回顾' : day === today ? '今日记录' : '记录回顾'}</h2>
        <DayChip day={day} onChange={shown.setDay} />
        <ChoiceChip isChosen={weekly} onClick={() => shown.setWeekly(!weekly)}>
          近七天
        </ChoiceChip>
      </div>
      <RecordTimeline title={titles.timeline} data={data} onEdit={onEdit} {...shown.timeline} />
    </>
  )
}
