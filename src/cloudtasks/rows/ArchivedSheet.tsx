/*
 * Shows archived records of any kind in a bottom sheet, with buttons to restore or delete each
 * one. The component holds no state: the query, the id of the busy record and the callbacks come
 * from the caller, and ListStates gets the texts and views for loading, failure and an empty list.
 * `describe` turns a record into the texts of its row, so the sheet itself only needs an id and
 * the times.
 */
import { LoaderCircle } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { Button } from '@/ui/form/Button'
import { ListStates } from '@/ui/lists/ListStates'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { EmptyState } from '@/ui/page/EmptyState'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'

interface Archived {
  id: string
  createdAt: string
  /**
   * If it is missing, the row falls back to `createdAt`, and to a dash if that gives no text
   * either.
   */
  archivedAt?: string | null
}

interface ArchivedSheetProps<T> {
  /** What the sheet lists: "任务" or "项目". */
  noun: string
  icon: ComponentProps<typeof EmptyState>['icon']
  /** Tells the user how to archive an item. */
  hint: string
  /**
   * Takes its type from ListStates, so what that component accepts as a query is accepted here
   * too.
   */
  archive: ComponentProps<typeof ListStates<T>>['query']
  /** Number of all archived items; `undefined` while it is unknown. */
  count?: number
  failed: string
  /**
   * Called for each listed record whenever the list renders, so it should be cheap and free of
   * side effects. An empty or false `warning` adds nothing to the row.
   */
  describe: (record: T) => { title: string; facts: string; warning?: string | false }
  /** Id of the item that is being restored or deleted. */
  busyId?: string
  onRestore: (record: T) => void
  /**
   * Runs directly on the click, so any confirmation has to happen in the caller.
   */
  onDelete: (record: T) => void
  onClose: () => void
  /** Shown below the list. */
  children?: ReactNode
}

/** Archived items, which can be restored or deleted for good. The sheet is open while this component is rendered. */
export function ArchivedSheet<T extends Archived>(props: ArchivedSheetProps<T>) {
  // `busyId` must be undefined when nothing is going on, because any other value disables the
  // buttons of all rows. A `count` of 0 hides the subtitle just like an unknown one.
  const { noun, archive, count, describe, busyId, onRestore, onDelete } = props
  return (
    <BottomSheet
      open
      onClose={props.onClose}
      title="已归档"
      ariaLabel={`已归档${noun}`}
      subtitle={count ? `共 ${count} 个${noun}` : undefined}
    >
      <ListStates
        query={archive}
        failed={props.failed}
        offline="联网后打开过归档，断网也能查看"
        loading={
          <p role="status" className="flex items-center justify-center gap-2 py-10 text-sm text-muted-foreground">
            <LoaderCircle aria-hidden className="size-5 animate-spin" />
            正在加载已归档{noun}
          </p>
        }
        empty={<EmptyState icon={props.icon} title={`还没有归档的${noun}`} hint={props.hint} />}
      >
        {(records) => (
          <section aria-label={`已归档${noun}列表`}>
            <ListGroup isPlain className="pt-2">
              {records.map((record) => {
                const { title, facts, warning } = describe(record)
                return (
                  <ListRow
                    key={record.id}
                    title={title}
                    description={
                      <>
                        {facts} · 归档于 {formatMonthDayTime(record.archivedAt ?? record.createdAt) || '—'}
                        {warning && <span className="text-warning"> · {warning}</span>}
                      </>
                    }
                    control={
                      <span className="flex shrink-0 gap-2">
                        <Button
                          variant="secondary"
                          size="sm"
                          aria-label={`恢复 ${title}`}
                          busy={busyId === record.id}
                          disabled={busyId !== undefined}
                          onClick={() => onRestore(record)}
                        >
                          恢复
                        </Button>
                        <Button
                          variant="destructive"
                          size="sm"
                          aria-label={`删除 ${title}`}
                          disabled={busyId !== undefined}
                          onClick={() => onDelete(record)}
                        >
                          删除
                        </Button>
                      </span>
                    }
                  />
                )
              })}
            </ListGroup>
          </section>
        )}
      </ListStates>
      {props.children}
    </BottomSheet>
  )
}
