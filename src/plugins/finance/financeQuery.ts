import type { LocalFirstQuery } from '@/localdata/queryCache/localFirst'

/** A cached query for finance data. Reloaded on each visit, because bills are also added in the chat and elsewhere. */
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
  policy: { eachVisit: true, isLarge: name === 'books' },
  enabled,
})
