import { useEffect, useEffectEvent } from 'react'
import { useAuth } from '@/auth/useAuth'
import { earlyToast } from '@/ui/overlays/earlyToast'

const ID = 'offline-mode'

/** Offers to sign in again while the user continues to read offline with an expired session. */
export function OfflineModeNotice() {
  const { isOfflineByChoice, leaveOfflineMode } = useAuth()
  const leave = useEffectEvent(leaveOfflineMode)
  useEffect(() => {
    if (!isOfflineByChoice) return undefined
    earlyToast.info('正在离线浏览本机内容', {
      id: ID,
      duration: Infinity,
      closeButton: true,
      action: { label: '重新登录', onClick: () => leave() },
    })
    return () => earlyToast.dismiss(ID)
  }, [isOfflineByChoice])
  return null
}
