import { formatMonthDay } from '@/core/text/dateTexts'
import type { AccountUsage, CreditBatch } from '@/services/CreditsApi'

/** Returns the credit batches. If there are none, for example after a failed request, it returns the monthly grant. */
export const batchesOrGrant = (batches: readonly CreditBatch[], credits: AccountUsage['credits']) =>
  batches.length
    ? batches
    : [
        {
          id: 'monthly-fallback',
          kind: 'monthly',
          label: '每月赠送',
          amount: credits.monthlyGrant ?? 0,
          remaining: credits.grantedRemaining ?? 0,
          createdAt: '',
          expiresAt: credits.monthResetDate,
        },
      ]

const dayText = (date: string | undefined): string => (date ? formatMonthDay(date) : '')

export function describeBatch({ kind, amount, remaining, createdAt, expiresAt, note }: Omit<CreditBatch, 'id'>) {
  const expiry = dayText(expiresAt)
  const day = kind === 'monthly' ? expiry && `${expiry}作废` : dayText(createdAt)
  return {
    used: Math.min(Math.max(amount - remaining, 0), Math.max(amount, 0)),
    detail: [day, note, remaining <= 0 && '已用完'].filter(Boolean).join(' · '),
  }
}
