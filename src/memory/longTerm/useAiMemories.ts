import { useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { memoriesApi, type AiMemory } from '@/services/memoriesApi'

/** The memories as the server gives them; the device keeps no copy. */
export function useAiMemories() {
  const { data, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery({
    key: ['memories', 'list'],
    policy: { persistent: false },
    fetcher: memoriesApi.list,
  })
  const [busyId, setBusyId] = useState<string>()
  /** Marks one memory as busy while a change of it is being saved. */
  const busyWith = async (id: string, work: Promise<unknown>): Promise<void> => {
    setBusyId(id)
    try {
      await work
    } catch (failure) {
      appLogger.error('[Memory] 长期记忆保存失败', { error: failureText(failure) })
      throw failure
    } finally {
      setBusyId((now) => (now === id ? undefined : now))
    }
  }
  return {
    items: data,
    /** True if there is nothing to show, because loading has failed or the device is offline. */
    hasFailed: !data && !isInitialLoading && !isRefreshing,
    busyId,
    load: () => void refresh({ force: true }),
    togglePin: ({ id, pinned }: AiMemory) => busyWith(id, memoriesApi.update(id, { pinned: !pinned })),
    remove: ({ id }: AiMemory) => busyWith(id, memoriesApi.remove(id)),
  }
}
