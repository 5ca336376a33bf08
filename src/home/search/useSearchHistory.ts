import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SearchApi, type SearchHistoryEntry } from '@/services/SearchApi'

const KEY: QueryKey = ['search', 'history']
const POLICY = { ttlMs: 30 * 60_000 }

/** What the user looked for before. */
export function useSearchHistory() {
  const { data: history = [], refresh } = useLocalFirstQuery<SearchHistoryEntry[]>({
    key: KEY,
    policy: POLICY,
    fetcher: () => SearchApi.getHistory(),
  })
  const show = (entries: readonly SearchHistoryEntry[]) => writeLocalFirstAndNotify(KEY, entries)

  const saveToHistory = async (keyword: string) => {
    try {
      await SearchApi.saveHistory(keyword)
      await refresh({ force: true })
    } catch (error) {
      appLogger.warnUnlessTransient('[Search] Failed to save search history', failureText(error))
    }
  }
  const clearHistory = async () => {
    try {
      await SearchApi.clearHistory()
      await show([])
    } catch (error) {
      appLogger.warnUnlessTransient('[Search] Failed to clear search history', failureText(error))
      toast.error('清空失败，请稍后重试')
    }
  }
  return {
    history: history ?? [],
    saveToHistory,
    clearHistory,
    /** On this device only: the server forgets all or nothing. */
    removeHistoryItem: (id: string) => void show((history ?? []).filter((entry) => entry.id !== id)),
  }
}
