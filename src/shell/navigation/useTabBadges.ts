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
  /** The id of the signed-in user. The badges of one user are never shown to another. */
  scopeKey?: string
}

/**
 * The last response, shared by all components that show dots. Otherwise a new component would show no dots until the
 * next poll, up to a minute later.
 */
const useLoadedBadges = create<{ scopeKey?: string; badges?: TabBadges }>()(() => ({}))

/** Tells which tabs and segments have new content since the user last opened them. */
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
    // Does nothing, but without `onData`, `usePolling` would send a separate request for each component.
    onData: () => undefined,
  })

  useEffect(() => {
    if (!enabled) return
    seenTabs.seed()
    seenSegments.seed()
  }, [enabled])
  // Uses the server's time, because the clock of this device may be wrong. Otherwise the tab could get a dot for
  // content that the user has already seen.
  const markSeenUpTo = useEffectEvent((asOf: string) => {
    const seenAt = Date.parse(asOf) || Date.now()
    if (activeTab) seenTabs.mark(activeTab, seenAt)
    if (activeSegment) seenSegments.mark(activeSegment, seenAt)
  })
  useEffect(() => {
    if (enabled && badges) markSeenUpTo(badges.asOf)
  }, [enabled, badges])
  // Must come after the effect above, which marks the tab as seen at the time of the last response. Otherwise that
  // earlier time would replace the current one.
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

/**
 * Marks a tab or segment as seen now, and again when the user leaves it, because new content may have arrived since the
 * last response.
 */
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
    // A finished task counts as new until the user opens it, even if the user has seen the list.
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
