import type { WorkspaceBlock } from '@/services/workspaceRecords'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { SectionHeading } from './SectionHeading'
import type { DatasetRecords } from './useDatasetRecords'

export function StatsBlock({ block, records }: { block: WorkspaceBlock; records: DatasetRecords }) {
  const { total, completed, doneField, isKnown } = records
  const hasDone = !!doneField && completed !== undefined
  return (
    <section aria-label={block.title}>
      <SectionHeading
        title={block.title}
        meta={isKnown ? (hasDone ? `${completed} / ${total}` : `${total} 条`) : undefined}
      />
      {hasDone && (
        <ProgressBar
          value={total ? Math.round((completed / total) * 100) : 0}
          ariaLabel={block.title}
          className="[&>*]:bg-muted-foreground"
        />
      )}
    </section>
  )
}
