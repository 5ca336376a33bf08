import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { CreditsApi } from '@/services/CreditsApi'

/** The account's storage and credits. Undefined until they are loaded. */
export function useAccountUsage(isAuthenticated: boolean) {
  const { data, error, refresh } = useLocalFirstQuery({
    key: ['subscriptions', 'usage', { isAuthenticated }],
    schema: 1,
    fetcher: CreditsApi.getUsage,
    enabled: isAuthenticated,
  })
  return { usage: data, hasFailed: !!error, fetchUsage: () => refresh({ force: true }) }
}
