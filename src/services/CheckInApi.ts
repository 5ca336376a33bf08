import { apiClient } from '@/core/http/apiClient'
import { kept } from '@/core/http/writes'
import { changing, recordsChanged } from '@/localdata/queryCache/recordsChanged'

export interface CheckInStatus {
  todayCheckedIn: boolean
  totalCheckIns: number
  /** Days in a row. */
  currentStreak: number
  last30Days: { date: string; streakDays: number }[]
}

export interface CheckInResult {
  /** In bytes and credits. */
  rewards: { storage: number; credits: number }
  /** This one has made a week, or a month, of it. */
  isStreak7: boolean
  isStreak30: boolean
}

export const CheckInApi = {
  getStatus: () => apiClient.get<CheckInStatus>('/checkin/status'),
  checkIn: async () => {
    const result = await changing(kept.post<CheckInResult>('/checkin'), 'subscriptions')
    // Not after a failure: the page counts a day that waits to be sent, and the server doesn't yet.
    recordsChanged('checkin')
    return result
  },
}
