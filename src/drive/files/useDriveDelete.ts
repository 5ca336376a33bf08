import { useState } from 'react'
import { toast } from 'sonner'
import { unlessGone } from '@/core/http/ApiError'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

interface DriveDeleteOptions<Item> {
  deleteItem: (item: Item) => Promise<unknown>
  /** In the private space nothing comes back. */
  isForGood?: boolean
  /** At once after each. */
  onRemoved: (item: Item) => void
  /** With all that are gone, once at the end. Those that failed may be gone too: the lists are asked for again. */
  onSettled?: (gone: readonly Item[]) => void
}

/** Deletes files one after the other, after asking. What fails does not stop the others. */
export function useDriveDelete<Item>({
  deleteItem,
  isForGood = false,
  onRemoved,
  onSettled,
}: DriveDeleteOptions<Item>) {
  const [targets, setTargets] = useState<readonly Item[]>([])

  /** Gives back what is still there. */
  const confirmDelete = async (): Promise<Item[]> => {
    const [gone, left]: [Item[], Item[]] = [[], []]
    let last: unknown
    setTargets([])
    for (const item of targets)
      try {
        await deleteItem(item).catch(unlessGone)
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
