import { apiClient } from '@/core/http/apiClient'
import { queued } from '@/core/http/writes'
import { refreshAfter, recordsChanged } from '@/localdata/queryCache/recordsChanged'

export interface CheckInStatus {
  todayCheckedIn: boolean
  totalCheckIns: number
  /** Days in a row. */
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
  checkIn: async () => {
    const result = await refreshAfter(queued.post<CheckInResult>('/checkin'), 'subscriptions')
    // The status is read again only after success. A check-in that still waits to be sent is counted by the page, but
    // not yet by the server: reading the status too early would take it off the page.
    recordsChanged('checkin')
    return result
  },
}
