import { apiClient } from '@/core/http/apiClient'

export interface AccountUsage {
  /** In bytes. A `percentage` of 0 or less means that the server didn't calculate it. */
  storage: { used: number; total: number; bonus: number; percentage: number }
  credits: {
    remaining: number
    totalConsumed: number
    monthlyGrant: number
    grantedRemaining: number
    bonusBalance: number
    /** When the credits that the user gets every month expire; may be empty. */
    monthResetDate: string
  }
}

/** Credits that were granted together. The server lists the batches in the order in which they are spent. */
export interface CreditBatch {
  id: string
  /** "monthly" for the credits that the user gets every month. */
  kind: string
  label: string
  amount: number
  remaining: number
  createdAt: string
  expiresAt?: string
  note?: string
}

export interface CreditTransaction {
  id: string
  type: string
  /** What the credits were spent on or granted for. */
  scene?: string
  /** Negative for spent credits. */
  amount: number
  balanceAfter: number
  createdAt: string
}

export interface CreditPage {
  items: CreditTransaction[]
  total: number
  page: number
}

export const CreditsApi = {
  getUsage: () => apiClient.get<AccountUsage>('/subscriptions/usage'),
  getCreditBatches: () => apiClient.get<{ items: CreditBatch[] }>('/subscriptions/credits/batches'),
  getTransactions: (page = 1, pageSize = 20) =>
    apiClient.get<CreditPage>('/subscriptions/credits/transactions', { page, pageSize }),
}
