import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import type { WorkspaceBlock, WorkspaceDataset, WorkspaceRecord } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { sectionLayoutFor } from '../records/sectionLayouts'
import { WorkspaceRecordEditor } from '../records/WorkspaceRecordEditor'
import type { WorkspaceSkin } from '../spec/specKinds'
import { CounterBlock } from './CounterBlock'
import { FunnelBlock } from './FunnelBlock'
import { RecordSection } from './RecordSection'
import { StatsBlock } from './StatsBlock'
import { TimerBlock } from './TimerBlock'
import { TrendBlock } from './TrendBlock'
import { useDatasetRecords, type DatasetRecords } from './useDatasetRecords'

interface WorkspaceDatasetSectionProps {
  skin?: WorkspaceSkin
  dataset: WorkspaceDataset
  /** All of the page that show this dataset, in their order. */
  blocks: readonly WorkspaceBlock[]
  localRows?: WorkspaceRecord[]
  cache: Map<string, WorkspaceRecord[]>
  locked: boolean
}

const FIGURES = { stats: StatsBlock, counter: CounterBlock, timer: TimerBlock, chart: TrendBlock, funnel: FunnelBlock }

/** Blocks over the same records, which are read once. */
export function WorkspaceDatasetSection({ skin, blocks, ...source }: WorkspaceDatasetSectionProps) {
  const { dataset } = source
  const records = useDatasetRecords(source)
  const [editing, setEditing] = useState<WorkspaceRecord | 'new'>()
  const record = editing === 'new' ? undefined : editing
  return (
    <>
      {blocks.map((block) => {
        const Figure = FIGURES[block.type as keyof typeof FIGURES]
        return Figure ? (
          <Figure key={block.id} block={block} records={records} />
        ) : (
          <RecordSection
            key={block.id}
            block={block}
            records={records}
            layout={sectionLayoutFor(dataset.id, skin)}
            onOpen={setEditing}
          />
        )
      })}
      {records.error && (
        <div role="alert" className="flex items-center justify-between gap-3 text-sm text-destructive">
          {records.error}
          <Button variant="secondary" size="sm" className="text-foreground" onClick={records.reload}>
            重新读取
          </Button>
        </div>
      )}
      <SectionPager records={records} />
      {editing && (
        <WorkspaceRecordEditor
          key={record?.id ?? 'new'}
          dataset={dataset}
          record={record}
          onClose={() => setEditing(undefined)}
          onSave={(changed) => records.save(changed, !record)}
          onDelete={records.remove}
        />
      )}
    </>
  )
}

function SectionPager({ records }: { records: DatasetRecords }) {
  const { isLocal, isTimeline, pageNumber, nextCursor, total, canWork } = records
  if (isLocal || (pageNumber === 1 && !nextCursor)) return null
  return (
    <nav
      aria-label={`${records.dataset.label}分页`}
      className="flex items-center justify-between gap-2 text-xs text-muted-foreground"
    >
      <Button variant="ghost" size="sm" disabled={pageNumber === 1 || !canWork} onClick={records.goBack}>
        <ChevronLeft size={16} aria-hidden />
        上一页
      </Button>
      <span className="tabular-nums">
        第 {pageNumber} 页{!isTimeline && ` · 共 ${total} 条`}
      </span>
      <Button
        variant="ghost"
        size="sm"
        disabled={!nextCursor || !canWork}
        onClick={() => nextCursor && records.goOn(nextCursor)}
      >
        下一页
        <ChevronRight size={16} aria-hidden />
      </Button>
    </nav>
  )
}
