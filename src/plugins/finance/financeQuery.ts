import type { LocalFirstQuery } from '@/localdata/queryCache/localFirst'

/** A cached query for finance data. */
export const financeQuery = <T>(
  name: string,
  parameters: object,
  fetcher: () => Promise<T>,
  enabled = true,
): LocalFirstQuery<T> => ({
  key: ['finance', name, parameters],
  schema: 1,
  fetcher,
  offlineFallback: fetcher,
  // All bills of all years are one cache entry, so it may be large.
  policy: { isLarge: name === 'books' },
  enabled,
})
