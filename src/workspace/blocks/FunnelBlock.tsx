/*
 * Draws how many records got at least as far as each stage, with the stage order taken from the
 * status field's options. `FunnelBlock` first rules out a dataset without stages and an empty
 * page, then `Funnel` draws the result of `funnelStages`. The figures cover only the loaded rows,
 * and a note says so when the total is larger.
 */
import type { WorkspaceBlock, WorkspaceRecord } from '@/services/workspaceRecords'
import { Surface } from '@/ui/overlays/Surface'
import { BlockNotice } from './BlockNotice'
import { SectionHeading } from './SectionHeading'
import type { DatasetRecords } from './useDatasetRecords'

/** A record counts for its own stage and for all stages before it. */
export function funnelStages(rows: readonly WorkspaceRecord[], { id, options }: { id: string; options: string[] }) {
  // `indexOf` gives -1 for a status that isn't among the options. Such rows are left out of the
  // stages and are reported as `outside`.
  const reached = rows.map(({ values }) => options.indexOf(String(values[id]))).filter((stage) => stage >= 0)
  // Each remaining record has reached stage 0, so this is also the count of the first stage and
  // the base for the percentages.
  const first = reached.length
  // With the options A, B, C and the rows A, C, C, X, `reached` is 0, 2, 2. The counts are then 3,
  // 2, 2, the percentages 100, 67, 67, and `outside` is 1.
  const stages = options.map((name, stage) => {
    const count = reached.filter((own) => own >= stage).length
    return { name, count, percent: first ? Math.round((count / first) * 100) : 0 }
  })
  return { stages, outside: rows.length - reached.length }
}

export function FunnelBlock({ block, records }: { block: WorkspaceBlock; records: DatasetRecords }) {
  const { rows, total, statusField } = records
  return (
    <section aria-label={block.title}>
      <SectionHeading title={block.title} meta={total > 0 ? `共 ${total} 条` : undefined} />
      {!statusField?.options?.length ? (
        <BlockNotice title="这个数据集没有阶段字段，换成「状态看板」或「记录列表」吧。" />
      ) : rows.length ? (
        <Funnel rows={rows} total={total} field={{ id: statusField.id, options: statusField.options }} />
      ) : (
        <BlockNotice title="还没有记录" text="先记一条线索，这里就会按阶段累计。" />
      )}
    </section>
  )
}

interface FunnelProps {
  rows: readonly WorkspaceRecord[]
  total: number
  field: { id: string; options: string[] }
}

function Funnel({ rows, total, field }: FunnelProps) {
  const { stages, outside } = funnelStages(rows, field)
  // Both notes can appear together. Each is a full sentence, so they are joined without a
  // separator.
  const notes = [
    total > rows.length && `按当前页 ${rows.length} 条记录计算，共 ${total} 条。`,
    outside > 0 && `另有 ${outside} 条状态不在当前阶段。`,
  ].filter(Boolean)
  return (
    <Surface className="rounded-card p-card">
      <ol aria-label="阶段漏斗" className="grid grid-cols-1 gap-3">
        {stages.map(({ name, count, percent }) => (
          <li key={name}>
            <p className="flex justify-between gap-3 text-sm">
              <span className="min-w-0 truncate">{name}</span>
              <span className="shrink-0 text-xs text-muted-foreground tabular-nums">
                {count} 条 · {percent}%
              </span>
            </p>
            <div className="mt-1 h-2 rounded-full bg-fill">
              <div className="h-full rounded-full bg-primary" style={{ width: `${percent}%` }} />
            </div>
          </li>
        ))}
      </ol>
      {notes.length > 0 && <p className="pt-3 text-xs text-muted-foreground">{notes.join('')}</p>}
    </Surface>
  )
}
