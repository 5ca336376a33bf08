import { CircleAlert, Clock, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineRecycleBin } from '@/ui/icons/brandIcons'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { EmptyState } from '@/ui/page/EmptyState'
import { Skeleton } from '@/ui/page/Skeleton'
import { SettingsFrame } from '../SettingsFrame'
import { TrashItemCard } from './TrashItemCard'
import type { TrashItem } from './trashSources'
import { summarizeTrashCounts, trashItemLabel } from './trashTexts'
import { trashItemKey, useTrashItems } from './useTrashItems'

/** Items deleted within the last 30 days, which can be restored or permanently deleted. */
export function TrashPage() {
  const { items, isLoading, reload, restoreItem, deleteItem, emptyAll } = useTrashItems()
  const [toDelete, setToDelete] = useState<TrashItem>()
  /**
   * The items that the confirmation dialog has counted. Stored separately, because the list may be reloaded while the
   * dialog is open.
   */
  const [toEmpty, setToEmpty] = useState<readonly TrashItem[]>([])
  const [isAskingToEmpty, setIsAskingToEmpty] = useState(false)
  const { isBusy, run: runBusy } = useBusy()

  const run = (work: () => Promise<boolean>, close: () => void) =>
    runBusy(async () => {
      if (await work()) close()
    })
  const left = new Set(items?.map(trashItemKey))
  const counted = toEmpty.filter((item) => left.has(trashItemKey(item)))
  const empty = () =>
    runBusy(async () => {
      const rest = await emptyAll(counted)
      if (rest.length) setToEmpty(rest)
      else setIsAskingToEmpty(false)
    })
  const label = toDelete && trashItemLabel(toDelete)
  return (
    <SettingsFrame
      title="回收站"
      actions={
        !!items?.length && (
          <Button
            variant="ghost"
            size="sm"
            className="text-destructive"
            disabled={isBusy}
            onClick={() => {
              setToEmpty(items)
              setIsAskingToEmpty(true)
            }}
          >
            <Trash2 className="size-4" aria-hidden />
            {isBusy && isAskingToEmpty ? '清空中...' : '清空'}
          </Button>
        )
      }
    >
      <p className="flex gap-2.5 rounded-control bg-fill px-3.5 py-2.5 text-xs text-muted-foreground">
        <CircleAlert className="mt-px size-4 shrink-0" aria-hidden />
        日记、目标、网页、训练课程和网盘文件在回收站中保留 30 天，过期后将自动清除
      </p>
      {isLoading && <LoadingCards />}
      {!isLoading && !items && <ContentUnavailable failed="回收站加载失败" onRetry={reload} />}
      {items && !items.length && (
        <EmptyState
          icon={VelmorineRecycleBin}
          title="回收站是空的"
          hint="删除的日记、目标、网页、训练课程和网盘文件将显示在这里"
          className="my-auto"
        />
      )}
      {!!items?.length && (
        <div className="grid gap-stack">
          <p className="flex flex-wrap justify-between gap-x-4 gap-y-1 px-1 text-xs text-muted-foreground">
            <span>{summarizeTrashCounts(items).join(' · ')}</span>
            <span className="inline-flex items-center gap-1.5">
              <Clock className="size-3.5" aria-hidden />
              30 天后可自动清除
            </span>
          </p>
          {items.map((item) => (
            <TrashItemCard
              key={trashItemKey(item)}
              item={item}
              onRestore={() => void restoreItem(item)}
              onDelete={() => setToDelete(item)}
            />
          ))}
        </div>
      )}
      <DeleteConfirmDialog
        open={!!toDelete}
        onOpenChange={(isOpen) => !isOpen && !isBusy && setToDelete(undefined)}
        title={`永久删除${label}`}
        description={`${toDelete?.type === 'drive' && toDelete.isInDiary ? `它还用在日记或主题里，删除后那里也看不到。` : ''}此操作不可撤销，${label}将被永久删除且无法恢复。`}
        isDeleting={isBusy}
        onConfirm={() =>
          void run(
            () => deleteItem(toDelete!),
            () => setToDelete(undefined),
          )
        }
      />
      <DeleteConfirmDialog
        open={isAskingToEmpty}
        onOpenChange={(isOpen) => !isBusy && setIsAskingToEmpty(isOpen)}
        title="清空回收站"
        description={`确定要清空回收站吗？这将永久删除 ${counted.length} 个条目（${summarizeTrashCounts(counted).join('、')}），此操作不可撤销。`}
        isDeleting={isBusy}
        onConfirm={() => void empty()}
      />
    </SettingsFrame>
  )
}

const LoadingCards = () => (
  <div role="status" aria-label="加载中..." className="grid gap-stack">
    {[0, 1, 2].map((at) => (
      <Skeleton key={at} className="h-36 rounded-card" />
    ))}
  </div>
)
