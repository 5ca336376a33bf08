import { useState } from 'react'
import { toast } from 'sonner'
import { ignoreNotFound } from '@/core/http/ApiError'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

interface DriveDeleteOptions<Item> {
  deleteItem: (item: Item) => Promise<unknown>
  /** The files are in the private space: they are deleted permanently, not moved to the recycle bin. */
  isForGood?: boolean
  /** Called after each deleted file. */
  onRemoved: (item: Item) => void
  /**
   * Called once at the end with all deleted files. Also called if there are none: a deletion without a response may
   * have worked, so the lists are reloaded.
   */
  onSettled?: (gone: readonly Item[]) => void
}

/** Deletes files one by one after a confirmation. If one fails, the others are still deleted. */
export function useDriveDelete<Item>({
  deleteItem,
  isForGood = false,
  onRemoved,
  onSettled,
}: DriveDeleteOptions<Item>) {
  const [targets, setTargets] = useState<readonly Item[]>([])

  /** Returns the files that could not be deleted. */
  const confirmDelete = async (): Promise<Item[]> => {
    const [gone, left]: [Item[], Item[]] = [[], []]
    let last: unknown
    setTargets([])
    for (const item of targets)
      try {
        await deleteItem(item).catch(ignoreNotFound)
        gone.push(item)
        onRemoved(item)
      } catch (failure) {
        appLogger.warn('[Drive] 删除失败', { error: failureText(failure) })
        left.push(item)
        last = failure
      }
    onSettled?.(gone)
    if (gone.length) tell(gone.length, left.length, isForGood)
    else toast.error(outcomeText(last, '删除失败，请重试'))
    return left
  }
  return { targets, requestDelete: setTargets, cancelDelete: () => setTargets([]), confirmDelete }
}

function tell(gone: number, left: number, isForGood: boolean): void {
  const counted = isForGood ? `已删除 ${gone} 项` : `已将 ${gone} 项移入回收站`
  if (left) toast.success(`${counted}，${left} 项失败`)
  else if (gone > 1) toast.success(counted)
  else toast.success(isForGood ? '已删除' : '已移入回收站')
}
