/*
 * Splits the rows of the current page into lanes by status and draws each filled lane with
 * `RecordRows`, passing on the same props.
 */
import { RecordRows, type RecordRowsProps } from './RecordRows'

const UNSORTED = '未分类'

/** One column for each status: first the dataset's own options, then any other value found in the records. */
export function BoardLanes(props: RecordRowsProps) {
  const { rows, records } = props
  const { statusField } = records
  // Missing and empty values both go to `UNSORTED`. The dataset must have a status field;
  // `RecordSection` checks that before it draws a board.
  const laneOf = (row: (typeof rows)[number]) => String(row.values[statusField!.id] ?? '') || UNSORTED
  // The set removes repeats but keeps the order: options A, B and rows with C, B give A, B, C.
  // Options without rows keep their lane.
  const lanes = [...new Set([...(statusField?.options ?? []), ...rows.map(laneOf)])]
  return (
    <div className="grid grid-cols-1 gap-4 tablet:grid-cols-3 tablet:items-start tablet:gap-3">
      {lanes.map((lane) => {
        const own = rows.filter((row) => laneOf(row) === lane)
        return (
          <section key={lane} aria-label={lane}>
            <h3 className="flex gap-2 px-1 pb-2 text-xs text-muted-foreground">
              {lane}
              <span role="img" aria-label={`本页 ${own.length} 条`} className="tabular-nums">
                {own.length}
              </span>
            </h3>
            {own.length ? (
              <RecordRows {...props} rows={own} />
            ) : (
              <p className="rounded-card border border-dashed border-border px-4 py-3 text-xs text-muted-foreground">
                本页暂无记录
              </p>
            )}
          </section>
        )
      })}
    </div>
  )
}
