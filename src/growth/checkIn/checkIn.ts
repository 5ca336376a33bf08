/** The daily check-in. If the server can't be reached, it is queued on the device, and the page shows it at once. */
import { ApiError } from '@/core/http/ApiError'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { formatDateKey, toLocalDateKey } from '@/core/text/dateTexts'
import { getDataOwner } from '@/localdata/currentUser'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { enqueueOfflineWrite, readWaiting } from '@/localdata/outbox/outbox'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { CheckInApi, type CheckInResult, type CheckInStatus } from '@/services/CheckInApi'

export const CHECK_IN_QUERY = {
  key: ['checkin', 'status'] as const,
  schema: 1,
  async fetcher(): Promise<CheckInStatus> {
    const status = await CheckInApi.getStatus()
    const [waiting] = await readWaiting<{ localDate: string }>('checkin')
    return waiting ? withCheckIn(status, waiting.localDate) : status
  },
}

/** The days with a check-in. `todayCheckedIn` isn't used, because in yesterday's cached copy it refers to yesterday. */
export const checkedDays = (status: CheckInStatus | undefined): ReadonlySet<string> =>
  new Set(status?.last30Days.map(({ date }) => formatDateKey(date)))

/** Resolves to "queued" if the check-in has to be sent later. */
export async function checkInToday(): Promise<CheckInResult | 'queued'> {
  const isLinked = networkStatusMonitor.canRequest()
  if (isLinked)
    try {
      return await CheckInApi.checkIn()
    } catch (failure) {
      // The user may have checked in on another device, so the status is reloaded.
      if (isDoneAlready(failure)) recordsChanged('checkin')
      if (!shouldUseLocalFallback(failure)) throw failure
    }
  await enqueueCheckIn()
  // The queue is sent as soon as the server is reachable, so check the connection now.
  if (isLinked) void networkStatusMonitor.probe({ force: true })
  return 'queued'
}

/** The key allows one check-in per user and day, however often the button is clicked. */
function enqueueCheckIn(date = new Date()) {
  const localDate = toLocalDateKey(date)
  const idempotencyKey = `checkin:${getDataOwner()}:${localDate}`
  return enqueueOfflineWrite({ entity: 'checkin', action: 'create', payload: { localDate }, idempotencyKey })
}

export const sendCheckIn: SendOutboxItem = async () => {
  try {
    await CheckInApi.checkIn()
  } catch (failure) {
    if (!isDoneAlready(failure)) throw failure
    recordsChanged('checkin')
  }
}

const isDoneAlready = (failure: unknown): boolean =>
  failure instanceof ApiError && (failure.status === 409 || failure.code === 'CHECKIN_ALREADY_DONE')

/** Adds a day to the status. The streak isn't changed: only the server knows whether the day before counts. */
function withCheckIn(status: CheckInStatus, date: string): CheckInStatus {
  if (checkedDays(status).has(date)) return status
  return {
    ...status,
    todayCheckedIn: true,
    totalCheckIns: status.totalCheckIns + 1,
    last30Days: [...status.last30Days, { date, streakDays: status.currentStreak }],
  }
}

export async function markCheckedLocally(status: CheckInStatus | undefined, date = new Date()): Promise<void> {
  if (status) await writeLocalFirstAndNotify(CHECK_IN_QUERY.key, withCheckIn(status, toLocalDateKey(date)))
}

/** Formats a number of bytes, for example as 50 MB or 1.5 KB. */
export function formatBytes(bytes: number): string {
  const unit = bytes ? Math.floor(Math.log(bytes) / Math.log(1024)) : 0
  return `${Number((bytes / 1024 ** unit).toFixed(2))} ${['B', 'KB', 'MB', 'GB'][unit]}`
}
