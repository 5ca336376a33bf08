import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'

/** Something of the user's books. Without a link the service knows what was seen last, so nothing is kept twice. */
export function useFinanceQuery<T>(name: string, parameters: object, fetcher: () => Promise<T>, enabled = true) {
  const query = useLocalFirstQuery({
    key: ['finance', name, parameters],
    schema: 1,
    fetcher,
    offlineFallback: fetcher,
    policy: { ttlMs: 0, persistent: false },
    enabled,
  })
  // Bills are also told in the chat, on the phone or in another window.
  useRefreshOnFocus({ active: enabled, onRefresh: query.refresh })
  return query
}
