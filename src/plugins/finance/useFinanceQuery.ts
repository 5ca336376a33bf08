import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'

/** Something of the user's books. Without a link the service knows what was seen last, so nothing is kept twice. */
export const useFinanceQuery = <T>(name: string, parameters: object, fetcher: () => Promise<T>, enabled = true) =>
  useLocalFirstQuery({
    key: ['finance', name, parameters],
    schema: 1,
    fetcher,
    offlineFallback: fetcher,
    policy: { ttlMs: 0, persistent: false },
    enabled,
  })
