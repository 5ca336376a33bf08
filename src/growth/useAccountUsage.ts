import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { CreditsApi, type AccountUsage } from '@/services/CreditsApi'

const USAGE_TTL_MS = 600_000

const DEFAULT_USAGE: AccountUsage = {
  storage: { used: 0, total: 500 * 1024 * 1024, bonus: 0, percentage: 0 },
  credits: {
    monthlyGrant: 100,
    grantedRemaining: 100,
    bonusBalance: 0,
    totalConsumed: 0,
    remaining: 100,
    monthResetDate: '',
  },
}

/**
 * How much space and how many credits the account has. A failed answer is never kept in place of the real figures: the
 * default only stands in while nothing is known.
 */
export function useAccountUsage(isAuthenticated: boolean) {
  const { data, error, refresh } = useLocalFirstQuery({
    key: ['subscriptions', 'usage', { isAuthenticated }],
    schema: 1,
    policy: { ttlMs: USAGE_TTL_MS },
    fetcher: CreditsApi.getUsage,
    enabled: isAuthenticated,
  })
  const isUnknown = !isAuthenticated || Boolean(error)
  return { usage: data ?? (isUnknown ? DEFAULT_USAGE : undefined), fetchUsage: () => refresh({ force: true }) }
}
