import { Suspense, useEffect, useLayoutEffect, useState, type ReactNode } from 'react'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { appRouter } from '@/core/navigation/appRouter'
import { mapChatRoute } from '@/core/navigation/chatLinks'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { UsersApi } from '@/services/UsersApi'
import { lazyPage } from '@/shell/errors/lazyPage'
import { useLaunchReadyStore } from '@/shell/launch/launchReadyStore'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'

/** Pages that need no sign-in, and that the wizard never replaces. */
const ONBOARDING_EXEMPT_PATHS = [
  '/login',
  '/bind-phone',
  '/invite',
  '/workout/share',
  '/share/message',
  '/auth/wechat/callback',
]

const STATUS_LIMIT_MS = 5_000
const RETRY_MS = 1_000

const { Page: OnboardingWizard } = lazyPage(async () => (await import('./OnboardingWizard')).OnboardingWizard)

/**
 * Decides what the user sees first: the login, the page that asks for a phone number, the wizard, or the requested
 * page.
 */
export function OnboardingGuard({ children }: { children: ReactNode }) {
  const path = normalizeRoutePath(useLocation()[0])
  const { isLoading, isAuthenticated, user } = useAuth()
  const userId = isAuthenticated ? user?.id : undefined
  const isBound = useOnboardingStore((store) => store.ownerId === userId)
  const isCompleted = useOnboardingStore((store) => store.isCompleted)
  const isForced = useForcedWizard(path)
  const isDue = isAuthenticated && !isCompleted && (isForced || !ONBOARDING_EXEMPT_PATHS.includes(path))
  const completedElsewhere = useCompletedElsewhere(isDue && !isForced && isBound ? userId : undefined, userId)
  const isRedirected = useSessionRedirect(path)

  useEffect(followOtherTabs, [])
  useEffect(() => {
    if (userId) useOnboardingStore.getState().bindUser(userId)
  }, [userId])
  useEffect(() => {
    if (completedElsewhere && isBound && !isCompleted) useOnboardingStore.getState().completeOnboarding()
  }, [completedElsewhere, isBound, isCompleted])

  if (isRedirected || (userId && !isBound)) return null
  if (!isDue || completedElsewhere) return children
  if (!isForced && completedElsewhere === undefined) return null
  return (
    <Suspense>
      <OnboardingWizard />
      {!isLoading && <ContentReady />}
    </Suspense>
  )
}

/** Follows the state of other tabs, so that a wizard that was finished in one tab doesn't appear in another. */
function followOtherTabs(): () => void {
  const { persist } = useOnboardingStore
  const follow = ({ key }: StorageEvent) => {
    if (key === persist.getOptions().name) void persist.rehydrate()
  }
  window.addEventListener('storage', follow)
  // Another tab may have finished the wizard while this one was loading.
  void persist.rehydrate()
  return () => window.removeEventListener('storage', follow)
}

/** Rendered together with the wizard, so that the launch screen stays until the wizard's code has loaded. */
function ContentReady() {
  useEffect(() => useLaunchReadyStore.getState().setContentReady(), [])
  return null
}

/** "?show-onboarding=1" shows the wizard again, until the user leaves this path. */
function useForcedWizard(path: string): boolean {
  const [place, setPlace] = useState(() => ({ path, isForced: asksForWizard() }))
  if (place.path !== path) setPlace({ path, isForced: asksForWizard() })

  useLayoutEffect(() => {
    if (!place.isForced) return
    useOnboardingStore.setState({ isCompleted: false })
    const { pathname, searchParams, hash } = new URL(window.location.href)
    searchParams.delete('show-onboarding')
    const query = searchParams.toString()
    appRouter.replace(pathname + (query && `?${query}`) + hash)
  }, [place])
  return place.isForced
}

const asksForWizard = () => new URLSearchParams(window.location.search).get('show-onboarding') === '1'

/**
 * Whether the user has finished the wizard on another device; undefined while that is unknown. The server is asked once
 * for each user.
 */
function useCompletedElsewhere(askFor: string | undefined, userId: string | undefined): boolean | undefined {
  const [answer, setAnswer] = useState<{ userId: string; completed: boolean }>()
  const asked = answer?.userId === askFor ? undefined : askFor
  useEffect(() => {
    if (!asked) return undefined
    let isOpen = true
    const settle = (completed: boolean) => {
      if (isOpen) setAnswer({ userId: asked, completed })
      isOpen = false
    }
    // Without a response in time, the wizard is shown if it wasn't finished on this device.
    const timer = setTimeout(settle, STATUS_LIMIT_MS, false)
    askForStatus().then(
      ({ completed }) => {
        settle(completed)
        if (completed) endUntouchedWelcome(asked)
      },
      () => settle(false),
    )
    return () => {
      isOpen = false
      clearTimeout(timer)
    }
  }, [asked])
  return answer && answer.userId === userId ? answer.completed : undefined
}

async function askForStatus() {
  try {
    return await UsersApi.getOnboardingStatus()
  } catch {
    // Tries a second time: without the status, an existing user would see the wizard for new users.
    await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
    return UsersApi.getOnboardingStatus()
  }
}

/**
 * Called when the server reports that the user has finished the wizard before. If the wizard is already shown, it
 * closes, unless the user has begun to fill it in. The hints for new users aren't shown either.
 */
function endUntouchedWelcome(userId: string): void {
  const { ownerId, isCompleted, userPreferences } = useOnboardingStore.getState()
  // If a new user has just finished the wizard on this device, the hints have to stay.
  if (isCompleted) return
  const isUntouched = Object.values({ ...userPreferences, step: undefined }).every((value) => value === undefined)
  if (ownerId === userId && isUntouched) useOnboardingStore.setState({ isCompleted: true, journeyStarted: false })
}

/** Redirects to the login without a session, and to the page that asks for a phone number if the account has none. */
function useSessionRedirect(path: string): boolean {
  const { isLoading, isAuthenticated, sessionStatus, phoneKnown, user } = useAuth()
  const isSignedOut = sessionStatus === 'first-run' || sessionStatus === 'expired-needs-login'
  const needsLogin = !isLoading && isSignedOut && !ONBOARDING_EXEMPT_PATHS.includes(path)
  const needsPhone = !isLoading && isAuthenticated && phoneKnown && !user?.phone && path !== '/bind-phone'

  useEffect(() => {
    const { pathname, search, hash } = window.location
    // Don't redirect if the address has already changed. It may be the login, and `next` would then lead back to it.
    if (normalizeRoutePath(pathname) !== path) return
    if (needsPhone) appRouter.replace('/bind-phone')
    else if (needsLogin) appRouter.replace(`/login?next=${encodeURIComponent(mapChatRoute(pathname + search + hash))}`)
  }, [needsPhone, needsLogin, path])
  return needsLogin || needsPhone
}
