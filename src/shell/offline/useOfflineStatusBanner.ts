import { useState, useSyncExternalStore } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { useOutboxConflictStore } from '@/localdata/outbox/conflicts'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'

export interface OfflineBannerState {
  tone: 'conflict' | 'degraded' | 'offline'
  text: string
  /** The page that opens when the user presses the strip. */
  href?: string
}

const POLL_MS = 15_000

// Imported only while offline, because the database's code would delay the start of the app.
const countWaiting = async () => (await import('@/localdata/outbox/outbox')).countPendingOutbox()

const subscribe = (listener: () => void) => networkStatusMonitor.subscribe(listener)
const readConnectivity = () => networkStatusMonitor.get().state

/** The message about the connection and about unsynced changes. Undefined if there is nothing to report. */
export function useOfflineStatusBanner(): OfflineBannerState | undefined {
  const state = useSyncExternalStore(subscribe, readConnectivity)
  const queued = useSyncStatusStore((store) => store.pendingCount)
  const givenUp = useSyncStatusStore((store) => store.givenUpCount)
  const conflicts = useOutboxConflictStore((store) => store.conflictCount)
  const [inOutbox, setInOutbox] = useState(0)
  usePolling({
    enabled: state !== 'online',
    intervalMs: POLL_MS,
    requiresNetwork: false,
    onPoll: async () => setInOutbox(await countWaiting()),
  })

  const href = '/profile/storage'
  if (conflicts > 0) return { tone: 'conflict', text: `${conflicts} 条改动与云端冲突，点击查看并处理`, href }
  if (givenUp > 0) return { tone: 'conflict', text: `${givenUp} 条改动未能同步，点击查看并处理`, href }
  if (state === 'online') return undefined
  const waiting = Math.max(queued, inOutbox)
  const isDegraded = state === 'degraded'
  const tone = isDegraded ? 'degraded' : 'offline'
  if (waiting) return { tone, text: `${isDegraded ? '服务暂不可用，已离线' : '已离线'}（${waiting} 条待同步）` }
  return { tone, text: isDegraded ? '服务暂不可用，已进入离线模式' : '已离线' }
}
