import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { create } from 'zustand'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { TrackingApi, type TabBadges } from '@/services/TrackingApi'
import { isSecondaryNavBlock, useNavLayoutStore, type NavLayoutPrefs } from './navLayout'
import {
  BADGE_SEGMENT_KEYS,
  BADGE_TAB_KEYS,
  seenSegments,
  seenTabs,
  subscribeSeenMarks,
  type BadgeSegmentKey,
  type BadgeTabKey,
} from './seenMarks'

const POLL_MS = 60_000

interface BadgeEntry {
  latestAt?: string
  unviewedJobs?: number
}

interface TabBadgesOptions {
  enabled: boolean
  activeTab?: string
  activeSegment?: string
  /** The signed-in user: a record is never shown to anyone else. */
  scopeKey?: string
}

/** The last answer, for all that show dots: one that joins a running poll would else wait a minute for its own. */
const useLoadedBadges = create<{ scopeKey?: string; badges?: TabBadges }>()(() => ({}))

/** Where something new has arrived since the user last looked. */
export function useTabBadges({ enabled, activeTab, activeSegment, scopeKey = '' }: TabBadgesOptions) {
  const badges = useLoadedBadges((loaded) => (loaded.scopeKey === scopeKey ? loaded.badges : undefined))
  const storedTabs = useSyncExternalStore(subscribeSeenMarks, seenTabs.getSnapshot)
  const storedSegments = useSyncExternalStore(subscribeSeenMarks, seenSegments.getSnapshot)
  const layout = useNavLayoutStore((store) => store.layout)

  usePolling({
    enabled,
    intervalMs: POLL_MS,
    resourceKey: 'tab-badges',
    scopeKey,
    onPoll: () => loadTabBadges(scopeKey),
    // All read the store; but only polls with a receiver are shared.
    onData: () => undefined,
  })

  useEffect(() => {
    if (!enabled) return
    seenTabs.seed()
    seenSegments.seed()
  }, [enabled])
  // Up to the server's own time: what arrived while the user looked must not light up later.
  const markSeenUpTo = useEffectEvent((asOf: string) => {
    const seenAt = Date.parse(asOf) || Date.now()
    if (activeTab) seenTabs.mark(activeTab, seenAt)
    if (activeSegment) seenSegments.mark(activeSegment, seenAt)
  })
  useEffect(() => {
    if (enabled && badges) markSeenUpTo(badges.asOf)
  }, [enabled, badges])
  // After the above, whose answer may be an older one.
  useEffect(() => (enabled && activeTab ? markWhileOnView(seenTabs, activeTab) : undefined), [enabled, activeTab])
  useEffect(
    () => (enabled && activeSegment ? markWhileOnView(seenSegments, activeSegment) : undefined),
    [enabled, activeSegment],
  )

  const refresh = () => {
    if (enabled) loadTabBadges(scopeKey).catch(() => undefined)
  }
  return {
    ...computeDots(badges, {
      tabs: seenTabs.parse(storedTabs),
      segments: seenSegments.parse(storedSegments),
      layout,
    }),
    badges,
    markTabSeen: (tab: string) => seenTabs.mark(tab),
    markSegmentSeen: (segment: string) => seenSegments.mark(segment),
    refresh,
  }
}

/** Also when it is left: what came since the last answer was seen too. */
function markWhileOnView(marks: typeof seenTabs | typeof seenSegments, key: string): () => void {
  marks.mark(key)
  return () => marks.markLeft(key)
}

let newestRequest = 0

async function loadTabBadges(scopeKey: string): Promise<void> {
  const request = ++newestRequest
  try {
    const badges = await TrackingApi.getTabBadges()
    if (request === newestRequest) useLoadedBadges.setState({ scopeKey, badges })
  } catch (failure) {
    appLogger.warnUnlessTransient('[TabBadges] 底栏红点加载失败', failure)
    throw failure
  }
}

interface Seen {
  tabs: Partial<Record<BadgeTabKey, number>>
  segments: Partial<Record<BadgeSegmentKey, number>>
  layout: NavLayoutPrefs
}

export function computeDots(badges: Pick<TabBadges, 'tabs' | 'segments'> | undefined, seen: Seen) {
  const isLit = (entry: unknown, key: string, seenAt = 0): boolean => {
    const { latestAt, unviewedJobs = 0 } = (entry ?? {}) as BadgeEntry
    // A finished task that was not opened stays news, however often the user looked at the list.
    if ((key === 'goals' || key === 'goals:tasks') && unviewedJobs > 0) return true
    return Date.parse(latestAt ?? '') > seenAt
  }
  const segmentDots = Object.fromEntries(
    BADGE_SEGMENT_KEYS.map((key) => [key, isLit(badges?.segments?.[key], key, seen.segments[key])]),
  ) as Record<BadgeSegmentKey, boolean>
  const hasLitSegment = (tab: string): boolean =>
    BADGE_SEGMENT_KEYS.some((key) => {
      const [block, segment] = key.split(':') as [string, string]
      const isHidden = isSecondaryNavBlock(block) && seen.layout.secondary[block].hidden.includes(segment)
      return block === tab && segmentDots[key] && !isHidden
    })
  const dots = Object.fromEntries(
    BADGE_TAB_KEYS.map((tab) => [tab, isLit(badges?.tabs?.[tab], tab, seen.tabs[tab]) || hasLitSegment(tab)]),
  ) as Record<BadgeTabKey, boolean>
  return { dots, segmentDots }
}
