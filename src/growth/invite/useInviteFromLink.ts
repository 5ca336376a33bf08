import { useEffect, useRef } from 'react'
import { toast } from 'sonner'
import { setPendingInviteCode } from '@/auth/inviteCode'
import { useAuth } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { acceptInvite } from './acceptInvite'

/** Accepts the invitation in the address. If nobody is signed in, the code is stored and sent with the next sign-in. */
export function useInviteFromLink(code: string | null): void {
  const { isAuthenticated, isLoading } = useAuth()
  const taken = useRef<string>(null)
  useEffect(() => {
    if (isLoading) return
    if (!isAuthenticated) {
      if (code) setPendingInviteCode(code)
      appRouter.replace('/login')
    } else if (code && taken.current !== code) {
      taken.current = code
      void take(code)
    }
  }, [code, isAuthenticated, isLoading])
}

async function take(code: string): Promise<void> {
  try {
    const { success, message } = await acceptInvite(code)
    if (success) toast.success('已接受邀请，奖励已到账')
    else if (message && message !== '已被邀请过') toast.info(message)
  } catch (failure) {
    appLogger.warn('[Invite] 绑定邀请码失败', { error: failureText(failure) })
  }
  // Removes the code from the address, unless the user has already left the page.
  if (window.location.pathname === '/invite') appRouter.replace('/invite')
}
