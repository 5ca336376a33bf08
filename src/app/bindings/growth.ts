import { SKILLS_FEATURE_ENABLED, SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import type { FeatureBindings } from './FeatureBindings'
import { page, part } from './lazyParts'

/** Only called if the build has these pages, because `page` also preloads their code. */
const systemPages = () => ({
  '/system': page(() => import('@/growth/system/SystemHomePage'), 'SystemHomePage'),
  '/system/rewards': page(() => import('@/growth/rewards/RewardPoolPage'), 'RewardPoolPage'),
  '/system/settings': page(() => import('@/growth/system/SystemSettingsPage'), 'SystemSettingsPage'),
})
const skillPages = () => ({ '/skills': page(() => import('@/growth/skills/SkillsPage'), 'SkillsPage') })

export const growth: FeatureBindings = {
  pages: {
    '/checkin': page(() => import('@/growth/checkIn/CheckInPage'), 'CheckInPage'),
    '/invite': page(() => import('@/growth/invite/InvitePage'), 'InvitePage'),
    '/membership/credits': page(() => import('@/growth/credits/CreditTransactionsPage'), 'CreditTransactionsPage'),
    ...(SYSTEM_FEATURE_ENABLED && systemPages()),
    ...(SKILLS_FEATURE_ENABLED && skillPages()),
  },
  outboxSenders: { checkin: async () => (await import('@/growth/checkIn/checkIn')).sendCheckIn },
  hosts: [
    part(() => import('@/growth/skills/SkillLocksHost'), 'SkillLocksHost'),
    ...(SYSTEM_FEATURE_ENABLED ? [part(() => import('@/growth/awards/GrowthAwardHost'), 'GrowthAwardHost')] : []),
  ],
}
