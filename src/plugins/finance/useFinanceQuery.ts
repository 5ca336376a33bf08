import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'

/** Something of the user's books. What was seen last stands until the server has answered, however long that takes. */
export function useFinanceQuery<T>(name: string, parameters: object, fetcher: () => Promise<T>, enabled = true) {
  const query = useLocalFirstQuery({
    key: ['finance', name, parameters],
    schema: 1,
    fetcher,
    offlineFallback: fetcher,
    policy: { ttlMs: 0 },
    enabled,
  })
  // Bills are also told in the chat, on the phone or in another window.
  useRefreshOnFocus({ active: enabled, onRefresh: query.refresh })
  return query
}
