/*
 * Counts events by adding one record with the amount 1 for each click, and shows today's count,
 * sum and first few records. The figures come from `records.today`, not from local state, so a
 * click changes them only once the records themselves change. The one local state is the id for
 * the next save, which ties a retry to the attempt before it.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { generateUuid } from '@/core/storage/generateUuid'
import { formatClockTime } from '@/core/text/dateTexts'
import type { WorkspaceBlock } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { formatAmount, numberOf, recordDate, recordTitle } from '../records/recordTexts'
import { parseFieldLabel } from '../spec/parseFieldLabel'
import { BlockNotice } from './BlockNotice'
import { quickValues } from './quickRecords'
import { SectionHeading } from './SectionHeading'
import type { DatasetRecords } from './useDatasetRecords'

export function CounterBlock({ block, records }: { block: WorkspaceBlock; records: DatasetRecords }) {
  const { numberField, dateField, dataset, today } = records
  // The id of the next record. It only changes after a successful save, so a retry isn't counted twice.
  const [nextId, setNextId] = useState(generateUuid)
  // This return has to stay below `useState`, since hooks must run in the same order on each
  // render. Past this point `numberField` is known to exist.
  if (!numberField)
    return (
      <section>
        <SectionHeading title={block.title} />
        <BlockNotice title="这个数据集没有数字字段，换成「数据统计」或「记录列表」吧。" />
      </section>
    )
  // Until today's records are known the list is empty, while the figures show a dash instead of a
  // misleading zero.
  const rows = today?.rows ?? []
  const { unit = '' } = parseFieldLabel(numberField.label)
  const count = async () => {
    const values = quickValues(records, { title: block.title, amount: 1, moment: new Date() })
    // The last save may have succeeded although it was reported as failed. Then its record is in the list, and this
    // click needs a new id.
    const id = rows.some((row) => row.id === nextId) ? generateUuid() : nextId
    // Kept before saving, so that a failed attempt with a fresh id is also repeated with that same
    // id. For example, if A fails and isn't in the list, the next click sends A again; if A is in
    // the list, the click stores and sends B.
    setNextId(id)
    // After a success the id is used up, and the next click must create a record of its own.
    if (await records.quickAdd(id, values)) setNextId(generateUuid())
  }
  return (
    <section aria-label={block.title}>
      <SectionHeading title={block.title} meta={`今天 ${today?.count ?? '—'} 次`} />
      <Surface className="rounded-card p-card">
        <div className="flex items-center justify-between gap-4">
          <p>
            <span className="block text-xs text-muted-foreground">今日累计</span>
            <span className="text-2xl tabular-nums">{today ? formatAmount(today.sum) : '—'}</span>
            {unit && <span className="ml-1 text-sm text-muted-foreground">{unit}</span>}
          </p>
          <Button variant="secondary" disabled={records.disabled} onClick={() => void count()}>
            <Plus size={16} aria-hidden />
            记一次
          </Button>
        </div>
        {rows.length > 0 && (
          <ul className="mt-3 border-t border-border pt-2 text-sm">
            {rows.slice(0, 4).map((row) => (
              <li key={row.id} className="flex items-center gap-3 py-1">
                <span className="min-w-0 grow truncate">{recordTitle(dataset, row.values)}</span>
                {dateField?.type === 'datetime' && (
                  <time className="text-xs text-muted-foreground tabular-nums">
                    {formatClockTime(recordDate(row, dateField))}
                  </time>
                )}
                <span className="tabular-nums">
                  {numberOf(row.values[numberField.id])}
                  {unit && ` ${unit}`}
                </span>
              </li>
            ))}
          </ul>
        )}
      </Surface>
    </section>
  )
}
