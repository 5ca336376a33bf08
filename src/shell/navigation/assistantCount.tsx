import { createContext, useContext, useEffect, useEffectEvent, useRef, type ReactNode } from 'react'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isHomePath } from '@/core/pages/primaryTabs'
import { subscribeJobSeen } from '@/services/jobSeen'
import { useGroupsBadge } from '@/services/notices/groupsBadge'
import { useUnreadNotifications } from '@/services/notices/unreadNotifications'
import { TrackingApi } from '@/services/TrackingApi'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { useTabBadges } from './useTabBadges'

export interface AssistantCount {
  /** Notices, group messages and finished tasks that the user has not seen. */
  count: number
  /** How many of these are finished tasks. */
  unviewedJobs: number
}

const NOTHING: AssistantCount = { count: 0, unviewedJobs: 0 }

const AssistantCountContext = createContext(NOTHING)

/** The number on the home page's menu button. */
export const useAssistantNotificationCount = (): AssistantCount => useContext(AssistantCountContext)

export function AssistantCountProvider({ children }: { children: ReactNode }) {
  const { isAuthenticated, user } = useAuth()
  const [path] = useLocation()
  const count = useAssistantNotificationCountSource({ enabled: isAuthenticated && isHomePath(path), userId: user?.id })
  return <AssistantCountContext value={count}>{children}</AssistantCountContext>
}

export function useAssistantNotificationCountSource({ enabled, userId }: { enabled: boolean; userId?: string }) {
  const isMobile = useIsMobile()
  const isActive = enabled && isMobile && !!userId
  const groups = useGroupsBadge(isActive, userId)
  const { badges, refresh } = useTabBadges({ enabled: isActive, scopeKey: userId })
  const { unreadCount, seenAt, asOf } = useUnreadNotifications({ enabled: isActive, poll: true, userId })
  const seededFor = useRef<string>(undefined)

  useEffect(() => {
    if (!isActive || seenAt || !asOf || seededFor.current === userId) return
    seededFor.current = userId
    TrackingApi.markBadgeSeen('assistant_notifications', asOf).catch((failure: unknown) => {
      if (seededFor.current === userId) seededFor.current = undefined
      appLogger.warn('[AssistantNotificationCount] 通知水位种子写入失败', { error: failureText(failure) })
    })
  }, [isActive, userId, seenAt, asOf])

  const recount = useEffectEvent(refresh)
  useEffect(() => {
    if (isActive) return subscribeJobSeen(() => recount())
  }, [isActive])

  if (!isActive) return NOTHING
  const tasks = (badges?.tabs?.goals ?? {}) as { unviewedJobs?: number }
  const unviewedJobs = wholeCount(tasks.unviewedJobs)
  return { count: wholeCount(unreadCount) + wholeCount(groups.total) + unviewedJobs, unviewedJobs }
}

const wholeCount = (value?: number): number => Math.max(0, Math.trunc(value ?? 0) || 0)
