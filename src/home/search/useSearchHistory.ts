import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SearchApi, type SearchHistoryEntry } from '@/services/SearchApi'

const KEY: QueryKey = ['search', 'history']
/** Other devices search too: every visit asks again. */
const POLICY = { ttlMs: 0 }

/** The server doesn't know a search before this ends: a list asked for meanwhile would be without it. */
let saving: Promise<unknown> = Promise.resolve()

/** What the user looked for before. */
export function useSearchHistory() {
  const { data: history = [], refresh } = useLocalFirstQuery<SearchHistoryEntry[]>({
    key: KEY,
    policy: POLICY,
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
    // It stands here at once: the answer may take long, or never come.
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
      // The list goes from this device; the server may still bring it back.
      toast.error(outcomeText(error, '清空失败，请稍后重试'))
    }
    await show([])
  }
  return {
    history: history ?? [],
    saveToHistory,
    clearHistory,
    /** On this device only: the server forgets all or nothing. */
    removeHistoryItem: (id: string) => void show((history ?? []).filter((entry) => entry.id !== id)),
  }
}
