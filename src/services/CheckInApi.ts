import { apiClient } from '@/core/http/apiClient'
import { queued } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'

export interface CheckInStatus {
  todayCheckedIn: boolean
  totalCheckIns: number
  /** The number of days in a row with a check-in. */
  currentStreak: number
  last30Days: { date: string; streakDays: number }[]
}

export interface CheckInResult {
  /** `storage` is in bytes. */
  rewards: { storage: number; credits: number }
  /** This check-in completed a streak of 7 or 30 days. */
  isStreak7: boolean
  isStreak30: boolean
}

export const CheckInApi = {
  getStatus: () => apiClient.get<CheckInStatus>('/checkin/status'),
  checkIn: () => refreshAfter(queued.post<CheckInResult>('/checkin'), 'checkin'),
}
