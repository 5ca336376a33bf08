import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { useOutboxConflictStore } from '@/localdata/outbox/conflicts'
import { discardDeadLetters, requeueDeadLetters } from '@/localdata/outbox/outbox'
import { LocalDataMaintenance } from '@/sync/localDataMaintenance'
import { SyncEngine } from '@/sync/SyncEngine'
import { useBusy } from '@/ui/form/useBusy'

interface StorageFigures {
  cachedBytes: number
  /** The number of changes that are no longer retried, in the outbox and in the sync queue. */
  unsent: number
}

async function readFigures(): Promise<StorageFigures> {
  const [local, media, records] = await Promise.all([
    LocalDataMaintenance.localDataUsageStats(),
    fileStorageService.getMediaCacheStats(),
    SyncEngine.getQueueSummary(),
  ])
  return { cachedBytes: local.queryCache.bytes + media.bytes, unsent: local.deadLetters + records.dead }
}

/** The size of the device's caches, and the changes that could not be sent. */
export function useStorageManagement() {
  const [figures, setFigures] = useState<StorageFigures>()
  const { isBusy, run } = useBusy()

  const reload = () =>
    readFigures().then(setFigures, (failure: unknown) =>
      appLogger.warn('[Storage] 读取占用失败', { error: failureText(failure) }),
    )
  useEffect(() => void reload(), [])

  /** `work` resolves to a success message, which is shown after the numbers are updated. */
  const change = (work: () => Promise<string>, failed: string) =>
    run(async () => {
      const outcome = await work()
      await reload()
      toast.success(outcome)
    }, failed)

  const clearCaches = async () => {
    await LocalDataMaintenance.clearLocalCaches()
    await fileStorageService.clearAllMediaFiles()
    return '本机缓存已清理'
  }
  const discardUnsent = async () => {
    const count = (await discardDeadLetters()) + (await SyncEngine.clearDeadItems())
    useOutboxConflictStore.getState().reset()
    return count ? `已丢弃 ${count} 条同步失败的改动` : '没有需要丢弃的改动'
  }
  const retryUnsent = async () => {
    const count = (await requeueDeadLetters()) + (await SyncEngine.requeueDeadItems())
    useOutboxConflictStore.getState().reset()
    return count ? `已安排重新同步 ${count} 条修改` : '没有需要重试的改动'
  }

  return {
    figures,
    isBusy,
    reload,
    clearCaches: () => change(clearCaches, '清理失败，请稍后重试'),
    discardUnsent: () => change(discardUnsent, '操作失败，请稍后重试'),
    retryUnsent: () => change(retryUnsent, '操作失败，请稍后重试'),
  }
}
