import { useEffect, type ReactNode } from 'react'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { mapChatRoute } from '@/core/base/chatLinks'
import { normalizeRoutePath } from '@/core/base/routePath'
import { appRouter } from '@/core/navigation/appRouter'

/** Pages that anybody may open. */
const OPEN_PATHS = ['/login', '/bind-phone', '/invite', '/workout/share', '/share/message', '/auth/wechat/callback']

export const isOpenPath = (path: string): boolean => OPEN_PATHS.includes(normalizeRoutePath(path))

/** Sends whom the session does not suffice to sign in, or to give their phone number first. */
export function SessionGate({ children }: { children: ReactNode }) {
  const [path] = useLocation()
  const { isLoading, isAuthenticated, sessionStatus, phoneKnown, user } = useAuth()
  const isSignedOut = !isLoading && (sessionStatus === 'first-run' || sessionStatus === 'expired-needs-login')
  const needsLogin = isSignedOut && !isOpenPath(path)
  const needsPhone =
    !isLoading && isAuthenticated && phoneKnown && !user?.phone && normalizeRoutePath(path) !== '/bind-phone'

  useEffect(() => {
    const { pathname, search, hash } = window.location
    if (needsPhone) appRouter.replace('/bind-phone')
    else if (needsLogin) appRouter.replace(`/login?next=${encodeURIComponent(mapChatRoute(pathname + search + hash))}`)
  }, [needsPhone, needsLogin])
  return needsLogin || needsPhone ? null : children
}
