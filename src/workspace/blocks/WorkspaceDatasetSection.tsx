import { useState } from 'react'
import type { WorkspaceBlock, WorkspaceDataset, WorkspaceRecord } from '@/services/workspaceRecords'
import { FailureRow } from '../FailureRow'
import { RecordPager } from '../records/RecordPager'
import { sectionLayoutFor } from '../records/sectionLayouts'
import { WorkspaceRecordEditor } from '../records/WorkspaceRecordEditor'
import type { WorkspaceSkin } from '../spec/specKinds'
import { CounterBlock } from './CounterBlock'
import { FunnelBlock } from './FunnelBlock'
import { RecordSection } from './RecordSection'
import { StatsBlock } from './StatsBlock'
import { TimerBlock } from './TimerBlock'
import { TrendBlock } from './TrendBlock'
import { useDatasetRecords } from './useDatasetRecords'

interface WorkspaceDatasetSectionProps {
  skin?: WorkspaceSkin
  dataset: WorkspaceDataset
  /** All blocks of the page that show this dataset, in page order. */
  blocks: readonly WorkspaceBlock[]
  localRows?: WorkspaceRecord[]
  onLocalChange?: (rows: WorkspaceRecord[]) => void
  locked: boolean
  onWriting?: (isWriting: boolean) => void
}

const FIGURES = { stats: StatsBlock, counter: CounterBlock, timer: TimerBlock, chart: TrendBlock, funnel: FunnelBlock }

/** All blocks of one dataset. They share its records, so these are requested only once. */
export function WorkspaceDatasetSection({ skin, blocks, ...source }: WorkspaceDatasetSectionProps) {
  const { dataset } = source
  const [editing, setEditing] = useState<WorkspaceRecord | 'new'>()
  const edit = (next: typeof editing) => {
    setEditing(next)
    source.onWriting?.(!!next)
  }
  const countsToday = blocks.some(({ type }) => type === 'counter' || type === 'timer')
  const records = useDatasetRecords({ ...source, countsToday })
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
            onOpen={edit}
          />
        )
      })}
      {records.error && <FailureRow message={records.error} onRetry={records.reload} />}
      {!records.isLocal && (
        <RecordPager
          ariaLabel={`${dataset.label}分页`}
          page={records.pageNumber}
          total={records.isTimeline ? undefined : `共 ${records.total} 条`}
          next={records.nextCursor}
          onPrevious={records.goBack}
          onNext={records.goOn}
        />
      )}
      {editing && (
        <WorkspaceRecordEditor
          key={record?.id ?? 'new'}
          dataset={dataset}
          record={record}
          onClose={() => edit(undefined)}
          onSave={(changed, changes) => records.save(changed, changes, record)}
          onDelete={records.remove}
        />
      )}
    </>
  )
}
