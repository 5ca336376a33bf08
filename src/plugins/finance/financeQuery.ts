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
  // "books" contains all bills of all years.
  policy: { isLarge: name === 'books', takesManyRequests: name === 'books' },
  enabled,
})
