import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { CreditsApi } from '@/services/CreditsApi'

const USAGE_TTL_MS = 600_000

/** How much space and how many credits the account has; nothing while that is unknown. */
export function useAccountUsage(isAuthenticated: boolean) {
  const { data, error, refresh } = useLocalFirstQuery({
    key: ['subscriptions', 'usage', { isAuthenticated }],
    schema: 1,
    policy: { ttlMs: USAGE_TTL_MS },
    fetcher: CreditsApi.getUsage,
    enabled: isAuthenticated,
  })
  return { usage: data, hasFailed: !!error, fetchUsage: () => refresh({ force: true }) }
}
