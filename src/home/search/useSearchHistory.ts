import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SearchApi, type SearchHistoryEntry } from '@/services/SearchApi'

const KEY: QueryKey = ['search', 'history']

/** The save that is in progress. The history is loaded after it. Otherwise the new search would be missing. */
let saving: Promise<unknown> = Promise.resolve()

/** The user's earlier searches. */
export function useSearchHistory() {
  const { data: history = [], refresh } = useLocalFirstQuery<SearchHistoryEntry[]>({
    key: KEY,
    fetcher: async () => {
      await saving
      return SearchApi.getHistory()
    },
  })
  const show = (entries: readonly SearchHistoryEntry[]) => writeLocalFirstAndNotify(KEY, entries)

  const saveToHistory = async (keyword: string) => {
    const saved = SearchApi.saveHistory(keyword)
    saving = saved.catch(() => undefined)
    const known = (await readQueryCache<SearchHistoryEntry[]>(KEY))?.payload ?? []
    // Show the new search at once, because the response may take long or never arrive.
    await show([{ id: keyword, keyword }, ...known.filter((entry) => entry.keyword !== keyword)])
    try {
      await saved
      await refresh({ force: true })
    } catch (error) {
      appLogger.warnUnlessTransient('[Search] Failed to save search history', error)
    }
  }
  const clearHistory = async () => {
    try {
      await SearchApi.clearHistory()
    } catch (error) {
      appLogger.warnUnlessTransient('[Search] Failed to clear search history', error)
      // The list on this device is emptied anyway. But the server may still have the entries and return them later, so
      // the user has to know.
      toast.error(outcomeText(error, '清空失败，请稍后重试'))
    }
    await show([])
  }
  return {
    history: history ?? [],
    saveToHistory,
    clearHistory,
    /** Removes an entry only from this device, because the server can only delete the whole history. */
    removeHistoryItem: (id: string) => void show((history ?? []).filter((entry) => entry.id !== id)),
  }
}
