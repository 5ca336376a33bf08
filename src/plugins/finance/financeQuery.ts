import type { LocalFirstQuery } from '@/localdata/queryCache/localFirst'

/** Something of the user's books. Bills are also told in the chat, on the phone or in another window. */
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
  // All bills of many years come as one.
  policy: { eachVisit: true, isLarge: name === 'books' },
  enabled,
})
