import type { FeatureBindings } from './FeatureBindings'
import { page, part } from './lazyParts'

export const growth: FeatureBindings = {
  pages: {
    '/checkin': page(() => import('@/growth/checkIn/CheckInPage'), 'CheckInPage'),
    '/invite': page(() => import('@/growth/invite/InvitePage'), 'InvitePage'),
    '/membership/credits': page(() => import('@/growth/credits/CreditTransactionsPage'), 'CreditTransactionsPage'),
  },
  outboxSenders: { checkin: async () => (await import('@/growth/checkIn/checkIn')).sendCheckIn },
  hosts: [part(() => import('@/growth/skills/SkillLocksHost'), 'SkillLocksHost')],
}
