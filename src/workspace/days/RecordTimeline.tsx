import type { RecordSelection, WorkspaceViewData } from '../data/viewData'
import { FailureRow } from '../FailureRow'
import { RecordPager } from '../records/RecordPager'
import { LogSkeleton } from './LogSkeleton'
import { RecordLogList } from './RecordLogList'
import type { DayQuery } from './useDayQuery'

type TimelineState = DayQuery['timeline']

interface RecordTimelineProps extends TimelineState {
  title: string
  data: WorkspaceViewData
  onEdit: (selection: RecordSelection) => void
}

export function RecordTimeline({ title, data, weekly, items, error, onEdit, onReload, ...pager }: RecordTimelineProps) {
  return (
    <section aria-label={title}>
      <header className="flex justify-between gap-3 px-1 pb-2 text-xs text-muted-foreground">
        <h3>{title}</h3>
        {!error && !!items?.length && <span className="tabular-nums">{items.length} 条 · 按时间倒序</span>}
      </header>
      {error ? (
        <div className="px-1 py-2">
          <FailureRow message={error} onRetry={onReload} />
        </div>
      ) : !items ? (
        <LogSkeleton label="正在读取时间线" />
      ) : items.length ? (
        <RecordLogList data={data} items={items} onSelect={onEdit} showDate={weekly} compact />
      ) : (
        <div className="grid gap-1 px-4 py-8 text-center">
          <p className="text-sm">这段时间还没有记录</p>
          <p className="text-xs text-balance wrap-anywhere break-keep text-muted-foreground">
            用上面的快捷记录，或者直接和岚汐说一句。
          </p>
        </div>
      )}
      <div className="pt-2 empty:hidden">
        <RecordPager {...pager} />
      </div>
    </section>
  )
}
