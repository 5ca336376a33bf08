import { toast } from 'sonner'
import { isRefusal } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { takeOutOfCopies } from '@/localdata/queryCache/takeOutOfCopies'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { destroyForGood, emptyAllTrashes, fetchTrash, restoreFromTrash, type TrashItem } from './trashSources'
import { trashItemLabel } from './trashTexts'

/** The five trashes of the server as one list, read anew whenever it is opened. */
export function useTrashItems() {
  const { data, isInitialLoading, refresh } = useLocalFirstQuery<TrashItem[]>({
    key: ['trash', 'list'],
    schema: 1,
    policy: { ttlMs: 0 },
    fetcher: fetchTrash,
  })

  const reload = () => void refresh({ force: true })

  const restoreItem = async (item: TrashItem) => {
    try {
      await restoreFromTrash(item)
      await takeOutOfCopies('trash', [item.id])
      toast.success(`${trashItemLabel(item)}已恢复`)
    } catch (failure) {
      appLogger.error('[Trash] Failed to restore item', { error: failureText(failure) })
      toast.error(messageOf(failure, '恢复失败'))
      reload()
    }
  }

  /** True when there is nothing left to ask: it is gone, or the server has refused, as it was restored elsewhere. */
  const deleteItem = async (item: TrashItem): Promise<boolean> => {
    try {
      await destroyForGood(item)
    } catch (failure) {
      appLogger.error('[Trash] Failed to permanently delete item', { error: failureText(failure) })
      toast.error(messageOf(failure, '删除失败'))
      reload()
      return isRefusal(failure)
    }
    await takeOutOfCopies('trash', [item.id])
    toast.success(`${trashItemLabel(item)}已永久删除`)
    return true
  }

  const emptyAll = async (): Promise<boolean> => {
    try {
      await emptyAllTrashes()
      return true
    } catch (failure) {
      appLogger.error('[Trash] Failed to empty trash', { error: failureText(failure) })
      toast.error(messageOf(failure, '清空失败'))
      return false
    }
  }

  return { items: data, isLoading: isInitialLoading, reload, restoreItem, deleteItem, emptyAll }
}
