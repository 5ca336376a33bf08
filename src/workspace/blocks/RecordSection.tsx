/*
 * Draws a heading with the record count and an add button, and below it the body that suits the
 * block type and the state of the records. The add buttons and the form button call `onOpen` with
 * `'new'`, while a click on a row passes that row's record. Nothing is read or saved here:
 * `records` supplies the rows and the flags, and the caller decides what opening means.
 */
import { Plus } from 'lucide-react'
import type { WorkspaceBlock, WorkspaceRecord } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { Skeleton } from '@/ui/page/Skeleton'
import type { SectionLayout } from '../records/sectionLayouts'
import { BlockNotice } from './BlockNotice'
import { BoardLanes } from './BoardLanes'
import { RecordRows } from './RecordRows'
import { SectionHeading } from './SectionHeading'
import type { DatasetRecords } from './useDatasetRecords'

interface RecordSectionProps {
  block: WorkspaceBlock
  records: DatasetRecords
  layout?: SectionLayout
  onOpen: (record: WorkspaceRecord | 'new') => void
}

/** Draws a `list`, `board` or `form` block. A block of an unknown type is drawn as a list. */
export function RecordSection(props: RecordSectionProps) {
  const { block, records, layout, onOpen } = props
  const { dataset, total, isTimeline, disabled } = records
  const count = isTimeline ? `${total} 条` : `共 ${total} 条`
  return (
    <section aria-label={block.title}>
      <SectionHeading
        title={block.title}
        count={total > 0 ? count : undefined}
        iconOf={isTimeline && !layout ? undefined : dataset.id}
      >
        <Button variant="secondary" size="sm" disabled={disabled} onClick={() => onOpen('new')}>
          <Plus size={16} aria-hidden />
          新增
        </Button>
      </SectionHeading>
      <SectionBody {...props} />
    </section>
  )
}

/**
 * The order of the checks matters. A form needs no rows, so it comes before the loading state, and
 * the empty notice comes last, once loading and a failed read have been ruled out.
 */
function SectionBody({ block, records, layout, onOpen }: RecordSectionProps) {
  const { dataset, rows, disabled, statusField } = records
  if (block.type === 'form')
    return (
      <Button variant="secondary" className="w-full" disabled={disabled} onClick={() => onOpen('new')}>
        填写{dataset.label}
      </Button>
    )
  if (records.loading) return <RecordListSkeleton />
  const list = { rows, records, layout, onOpen }
  // `BoardLanes` relies on a status field, so a board whose dataset has none is drawn as a plain
  // list.
  if (rows.length) return block.type === 'board' && statusField ? <BoardLanes {...list} /> : <RecordRows {...list} />
  // Reading failed, so nobody knows whether there are records. The error is shown below the section.
  if (!records.isKnown) return null
  // The notice for locked records has no button, because the user has to save the workspace first.
  if (records.locked) return <BlockNotice title="还没有记录" text="保存工作台后，就能在这里记第一条。" />
  return (
    <BlockNotice title="还没有记录">
      <Button variant="secondary" size="sm" disabled={disabled} onClick={() => onOpen('new')}>
        记第一条{dataset.label}
      </Button>
    </BlockNotice>
  )
}

/**
 * The widths also serve as keys, so they have to differ from each other.
 */
const RecordListSkeleton = () => (
  <Surface role="status" aria-label="正在读取记录" className="rounded-card px-4 py-1">
    {['w-2/5', 'w-3/5', 'w-1/2'].map((width) => (
      <div key={width} className="grid gap-2 py-3">
        <Skeleton className={`h-4 ${width}`} />
        <Skeleton className="h-3 w-4/5" />
      </div>
    ))}
  </Surface>
)
