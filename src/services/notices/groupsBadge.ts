import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import type { GroupBadge } from '../GroupsApi'

const GROUPS_BADGE_REFRESH_EVENT = 'velmorine:groups-badge-refresh'
const POLL_MS = 30_000

const NONE: GroupBadge = { unreadCount: 0, pendingInviteCount: 0, total: 0 }

/** Called after messages were read or an invitation was answered. */
export const notifyGroupsBadgeRefresh = (): boolean => window.dispatchEvent(new Event(GROUPS_BADGE_REFRESH_EVENT))

/** Number of unread group messages and open invitations. With a `userId`, never shows the numbers of another user. */
export function useGroupsBadge(enabled = true, userId = ''): GroupBadge {
  const [loaded, setLoaded] = useState({ userId, badge: NONE })
  const asked = useRef(0)
  const shown = useRef(0)
  const update = async () => {
    const own = ++asked.current
    const badge = await load()
    // A late response still counts messages that were read since, so it is ignored.
    if (own < shown.current) return
    shown.current = own
    setLoaded({ userId, badge })
  }
  const updateNow = useEffectEvent(() => update().catch(() => undefined))
  usePolling({ enabled, intervalMs: POLL_MS, scopeKey: userId, onPoll: update })
  useEffect(() => {
    if (!enabled) return
    const refresh = () => void updateNow()
    window.addEventListener(GROUPS_BADGE_REFRESH_EVENT, refresh)
    return () => window.removeEventListener(GROUPS_BADGE_REFRESH_EVENT, refresh)
  }, [enabled])
  return enabled && loaded.userId === userId ? loaded.badge : NONE
}

async function load(): Promise<GroupBadge> {
  try {
    // `GroupsApi` imports the device's database. With a normal import, it would delay the first page.
    const { GroupsApi } = await import('../GroupsApi')
    return await GroupsApi.getBadge()
  } catch (failure) {
    appLogger.warnUnlessTransient('[Groups] 加载群组角标失败', failure)
    throw failure
  }
}
