import { useEffect, useEffectEvent } from 'react'
import { useAuth } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import type { ApiError } from '@/core/http/ApiError'
import { classifyError, isAccountGone } from '@/core/http/classifyError'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** Requests that fail together say it once. */
const QUIET_MS = 3_000

/** Ends a session that the server no longer knows, whichever request learned of it. */
export function SessionExpiryHandler() {
  const { clearSession, sessionStatus, isOfflineByChoice } = useAuth()
  const end = useEffectEvent((error: ApiError) => {
    if (isAccountGone(error)) {
      earlyToast.error('账号已注销，本机的数据也已清除')
      return clearSession('logout')
    }
    // Known already: a wrong password on the login page must not cost the user what the device still holds.
    if (sessionStatus === 'expired-needs-login') return
    // Uploads and the private space ask whatever the link says. What the user reads on with must survive the refusal.
    if (isOfflineByChoice) return
    earlyToast.error('登录已过期，请重新登录')
    return clearSession()
  })
  useEffect(() => {
    let lastAt = 0
    apiClient.setGlobalErrorHandler((error: ApiError) => {
      const token = apiClient.getToken()
      if (!token || !['expired', 'revoked'].includes(classifyError(error, token))) return
      if (Date.now() - lastAt < QUIET_MS) return
      lastAt = Date.now()
      end(error)
    })
    return () => apiClient.setGlobalErrorHandler(null)
  }, [])
  return null
}
