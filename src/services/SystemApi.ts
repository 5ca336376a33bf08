import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { queries, queued, creates, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'
import type { GrowthReward, LevelUpGift } from './dispatchGrowthAward'

export interface LevelUpGiftClaimResult {
  claimed: boolean
  coins: number
  unlockedSkills: { name: string }[]
}

export interface SystemProfile {
  templateId: string
  /** How the chosen template addresses the user, for example "挑战者". */
  userTitle: string
  levelTitle: string
  growthValue: number
  currentLevelGrowth: number
  /** null at the highest level. */
  nextLevelGrowth: number | null
  nextLevelTitle?: string
  /** The user's balance. Each template has its own name for this currency. */
  starCoins: number
  tasksCompleted: number
  coinBoosterRate?: number
  coinBoosterExpiresAt?: string | null
  pendingLevelUpGift?: LevelUpGift | null
}

export type SystemTaskCategory = 'daily' | 'main' | 'hidden' | 'ai'
export type SystemTaskStatus = 'published' | 'accepted' | 'completed' | 'claimed' | 'expired' | 'rejected'

export interface RewardOption {
  id: string
  type: 'coins' | 'credits' | 'booster' | 'hidden'
  label: string
  description: string
}

export interface SystemTask {
  id: string
  title: string
  description: string
  category: SystemTaskCategory
  status: SystemTaskStatus
  criterion: {
    grade?: string
    /** The todo that was created when the user accepted the task. */
    todoId?: string
  }
  rewardCoins: number
  rewardGrowth: number
  requireFocusSeconds?: number
  focusedSeconds: number
  /** The deadline. After it no reward is paid. */
  expiresAt?: string
  rewardOptions?: RewardOption[]
}

export interface TaskClaimReward extends GrowthReward {
  /** The deadline had passed and nothing was paid. */
  forfeited: boolean
  coins: number
  /** Greater than 1 if a booster has increased the coins. */
  multiplier?: number
  rewardType?: string
  booster?: { rate: number; minutes: number }
}

/** A reward that the users set for themselves. */
export interface RewardItem {
  id: string
  title: string
  icon: string
  description?: string
  /** Empty if the reward has no picture. */
  imageFileId: string
  imageUrl?: string
  cost: number
  repeatable: boolean
  redeemedCount: number
  /** "active" while it can be redeemed. */
  status: string
  lastRedeemedAt?: string
}

export interface RewardItemInput {
  title: string
  icon: string
  description?: string
  imageFileId?: string
  cost: number
  repeatable?: boolean
}

export interface RewardRedemption {
  id: string
  icon: string
  title: string
  cost: number
  createdAt: string
}

const change = <T>(write: Promise<T>): Promise<T> => refreshAfter(write, 'system')

export const SystemApi = {
  getProfile: () => apiClient.get<SystemProfile>('/system/profile'),
  claimDailyLogin: () => queued.post<GrowthReward>('/system/daily-login', {}),
  claimDailyUse: (featureKey: string) => queued.post<GrowthReward>('/system/daily-use', { featureKey }),
  claimLevelUpGift: (look: () => Promise<LevelUpGiftClaimResult | undefined>) =>
    change(writeOnce(() => apiClient.post<LevelUpGiftClaimResult>('/system/levelup-gift/claim', {}), look)),
  listTemplates: <T>() => apiClient.get<T>('/system/templates'),
  switchTemplate: (templateId: string) => sets.put<SystemProfile>('/system/template', { templateId }),

  listTasks: (category?: SystemTaskCategory) => apiClient.get<SystemTask[]>('/system/tasks', { category }),
  countPending: () => apiClient.get<number>('/system/tasks/pending-count'),
  /** Also creates a todo for the task. */
  acceptTask: async (id: string) => change(sets.post(`/system/tasks/${pathSegment(id)}/accept`)),
  /** The reward is paid only once: a repeated request returns what was paid. */
  claimTask: async (id: string, optionId?: string) => {
    const path = `/system/tasks/${pathSegment(id)}/claim`
    const body = optionId ? { optionId } : {}
    return change(sets.post<{ reward: TaskClaimReward }>(path, body))
  },
  rejectTask: async (id: string) => change(sets.post(`/system/tasks/${pathSegment(id)}/reject`)),
  recommendTasks: () => queries.post<{ tasks: SystemTask[] }>('/system/tasks/recommend'),

  listRewardPool: () => apiClient.get<RewardItem[]>('/system/rewards'),
  listRedemptions: () => apiClient.get<RewardRedemption[]>('/system/rewards/redemptions'),
  /** A repeated request with the same `clientId` creates no second reward. */
  createRewardItem: (item: RewardItemInput & { clientId?: string }) =>
    change(creates.post<RewardItem>('/system/rewards', item)),
  updateRewardItem: async (id: string, item: RewardItemInput) =>
    change(sets.put<RewardItem>(`/system/rewards/${pathSegment(id)}`, item)),
  deleteRewardItem: async (id: string) =>
    refreshAfterDelete(deleteOnce(`/system/rewards/${pathSegment(id)}`), 'system', id),
  /** A repeated request would cost the user coins again, so `hasWorked` looks whether the first one took effect. */
  redeemReward: async (id: string, hasWorked: () => Promise<boolean>) =>
    change(writeOnce(() => apiClient.post<unknown>(`/system/rewards/${pathSegment(id)}/redeem`), hasWorked)),
}
