import { toast } from 'sonner'
import { isRefusal } from '@/core/http/ApiError'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { runExclusive } from '@/core/storage/runExclusive'
import { messageOf } from '@/core/text/messageOf'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { removeFromCache } from '@/localdata/queryCache/removeFromCache'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { destroyForGood, emptyAllTrashes, fetchTrash, restoreFromTrash, type TrashItem } from './trashSources'
import { trashItemLabel } from './trashTexts'

const TRASH_KEY = ['trash', 'list'] as const

export const trashItemKey = ({ type, id }: TrashItem): string => `${type}:${id}`

/** Items that are being restored. Outside the component, because the requests continue after the page is closed. */
const restoring = new Map<string, Promise<unknown>>()

const lockOf = (key: string): string => `trash-restore:${key}`

/** The trashes of all types as one list. */
export function useTrashItems() {
  const { data, isInitialLoading, refresh } = useLocalFirstQuery<TrashItem[]>({
    key: TRASH_KEY,
    schema: 1,
    fetcher: fetchTrash,
  })

  const reload = () => void refresh({ force: true })

  const restoreItem = async (item: TrashItem) => {
    const key = trashItemKey(item)
    const restored = runExclusive(lockOf(key), () => restoreFromTrash(item)).finally(() => restoring.delete(key))
    restoring.set(key, restored)
    try {
      await restored
      await removeFromCache('trash', [item.id])
      toast.success(`${trashItemLabel(item)}已恢复`)
    } catch (failure) {
      appLogger.error('[Trash] Failed to restore item', { error: failureText(failure) })
      toast.error(outcomeText(failure, '恢复失败'))
      reload()
    }
  }

  /**
   * Resolves to true if the dialog can be closed. It stays open if it is unknown whether the server has deleted the
   * item, so that the user can try again.
   */
  const deleteItem = async (item: TrashItem): Promise<boolean> => {
    try {
      await destroyForGood(item)
    } catch (failure) {
      appLogger.error('[Trash] Failed to permanently delete item', { error: failureText(failure) })
      toast.error(messageOf(failure, '删除失败'))
      reload()
      return isRefusal(failure)
    }
    await removeFromCache('trash', [item.id])
    toast.success(`${trashItemLabel(item)}已永久删除`)
    return true
  }

  /**
   * Empties the trash, but only if it contains nothing except `counted`, the items that the user has confirmed. Another
   * device may have moved more items to the trash since. Resolves to the items that the user has to confirm again, or
   * to an empty list if everything was deleted.
   */
  const emptyAll = async (counted: readonly TrashItem[]): Promise<readonly TrashItem[]> => {
    const known = new Set(counted.map(trashItemKey))
    // Waits for items that are being restored, so that they aren't deleted. They are removed from `known`: if one could
    // not be restored, it is still in the trash, and the user has to confirm again.
    for (const key of restoring.keys()) known.delete(key)
    await Promise.allSettled(restoring.values())
    // Another tab may be restoring an item too, so this waits for the lock of each item.
    await Promise.all(counted.map((item) => runExclusive(lockOf(trashItemKey(item)), () => Promise.resolve())))
    let found: TrashItem[]
    try {
      found = await fetchTrash()
      if (found.some((item) => !known.has(trashItemKey(item)))) {
        await writeLocalFirstAndNotify(TRASH_KEY, found, { schema: 1 })
        toast.warning('回收站里又多了内容，请核对后再清空')
        return found
      }
    } catch (failure) {
      appLogger.error('[Trash] Failed to read trash before emptying it', { error: failureText(failure) })
      toast.error('没能核对回收站里的内容，什么都没有删除，请重试')
      return counted
    }
    try {
      await emptyAllTrashes(found)
      return []
    } catch (failure) {
      appLogger.error('[Trash] Failed to empty trash', { error: failureText(failure) })
      toast.error(messageOf(failure, '清空失败'))
      return counted
    }
  }

  return { items: data, isLoading: isInitialLoading, reload, restoreItem, deleteItem, emptyAll }
}
