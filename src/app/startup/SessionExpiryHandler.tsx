import { useEffect, useEffectEvent } from 'react'
import { useAuth } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import type { ApiError } from '@/core/http/ApiError'
import { classifyError, isAccountGone } from '@/core/http/classifyError'
import { earlyToast, FOR_SIGNED_OUT } from '@/ui/overlays/earlyToast'

/** If several requests fail together, only one message is shown. */
const QUIET_MS = 3_000

/** Ends the session when the response to any request shows that the server no longer accepts it. */
export function SessionExpiryHandler() {
  const { clearSession, sessionStatus, isOfflineByChoice } = useAuth()
  const end = useEffectEvent((error: ApiError) => {
    if (isAccountGone(error)) {
      earlyToast.error('账号已注销，本机的数据也已清除', FOR_SIGNED_OUT)
      return clearSession('logout')
    }
    // The user already knows that the session has expired. If they now enter a wrong password, `clearSession` would
    // delete the stored session, and they couldn't continue offline.
    if (sessionStatus === 'expired-needs-login') return
    // Uploads and the private space send requests even in offline mode. If the server refuses them, the user stays in
    // offline mode.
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
