import { apiClient } from '@/core/http/apiClient'
import { queued } from '@/core/http/writes'
import { refreshAfter, recordsChanged } from '@/localdata/queryCache/recordsChanged'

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
  checkIn: async () => {
    const result = await refreshAfter(queued.post<CheckInResult>('/checkin'), 'subscriptions')
    // Reload the status only after a success. After a failure, the check-in is queued on this device, and the page
    // already shows it. The server doesn't know it yet, so its status would remove the check-in from the page.
    recordsChanged('checkin')
    return result
  },
}
