import type { WorkspaceBlock } from '@/services/workspaceRecords'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { SectionHeading } from './SectionHeading'
import type { DatasetRecords } from './useDatasetRecords'

export function StatsBlock({ block, records }: { block: WorkspaceBlock; records: DatasetRecords }) {
  const { total, completed, doneField } = records
  return (
    <section aria-label={block.title}>
      <SectionHeading title={block.title} meta={doneField ? `${completed} / ${total}` : `${total} 条`} />
      {doneField && (
        <ProgressBar
          value={total ? Math.round((completed / total) * 100) : 0}
          ariaLabel={block.title}
          className="[&>*]:bg-muted-foreground"
        />
      )}
    </section>
  )
}
