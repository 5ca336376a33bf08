import { useEffect, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { usePolling } from '@/core/activity/usePolling'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useMarkdownThemeStore } from '@/shell/theme/markdownTheme'
import { useThemeStore } from '@/shell/theme/themeStore'
import { resetAppearanceOwner } from './accountAppearance'
import { AppearanceSync } from './AppearanceSync'
import { companionChoice } from './companionChoice'

const POLL_MS = 60_000

/** Keeps the look in step with the account, for whoever is signed in. */
export function AppearanceSyncHost() {
  const { user, token, isLoading, sessionStatus } = useAuth()
  const hasTheme = useThemeStore((store) => store._hasHydrated)
  const hasMarkdown = useMarkdownThemeStore((store) => store._hasHydrated)
  const isReady = !isLoading && hasTheme && hasMarkdown
  const isSignedOut = isReady && sessionStatus === 'first-run'

  useEffect(() => {
    if (isSignedOut) resetAppearanceOwner(null)
  }, [isSignedOut])

  // A session that ran out keeps its look: its user may only be offline.
  if (!isReady || sessionStatus !== 'online-authed' || !user?.id || !token) return null
  return <AccountAppearance key={`${user.id} ${token}`} userId={user.id} token={token} />
}

function AccountAppearance({ userId, token }: { userId: string; token: string }) {
  const [sync] = useState(() => new AppearanceSync(userId, token, companionChoice))
  useEffect(() => sync.start(), [sync])
  useRefreshOnFocus({ active: true, onRefresh: () => void sync.refresh() })
  usePolling({ enabled: true, intervalMs: POLL_MS, pollImmediately: false, onPoll: sync.refresh })
  return null
}
