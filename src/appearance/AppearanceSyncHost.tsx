import { useEffect, useRef } from 'react'
import { useAuth } from '@/auth/useAuth'
import { usePolling } from '@/core/activity/usePolling'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useMarkdownThemeStore } from '@/shell/theme/markdownTheme'
import { useThemeStore } from '@/shell/theme/themeStore'
import { resetAppearanceOwner } from './accountAppearance'
import { companionChoice } from './companionChoice'
import { createAppearanceSync } from './createAppearanceSync'

const POLL_MS = 60_000

/** Syncs the appearance with the account that is signed in. */
export function AppearanceSyncHost() {
  const { user, token, isLoading, sessionStatus } = useAuth()
  const hasTheme = useThemeStore((store) => store._hasHydrated)
  const hasMarkdown = useMarkdownThemeStore((store) => store._hasHydrated)
  const isReady = !isLoading && hasTheme && hasMarkdown
  const isSignedOut = isReady && sessionStatus === 'first-run'
  // An expired session is neither signed out nor signed in. The user's theme stays, because the user may just be
  // offline.
  const isAuthed = sessionStatus === 'online-authed' || sessionStatus === 'offline-authed'
  const userId = isReady && isAuthed && token ? user?.id : undefined
  const isConfirmed = sessionStatus === 'online-authed'
  const isActive = userId !== undefined && isConfirmed
  const sync = useRef<ReturnType<typeof createAppearanceSync>>(undefined)
  const refresh = async () => sync.current?.refresh()

  useEffect(() => {
    if (isSignedOut) resetAppearanceOwner(null)
  }, [isSignedOut])

  useEffect(() => {
    if (!userId || !token) return
    const own = createAppearanceSync(userId, token, { isConfirmed, companions: companionChoice })
    sync.current = own
    void own.refresh()
    return own.dispose
  }, [userId, token, isConfirmed])

  useRefreshOnFocus({ active: isActive, onRefresh: refresh })
  usePolling({ enabled: isActive, intervalMs: POLL_MS, pollImmediately: false, onPoll: refresh })
  return null
}
