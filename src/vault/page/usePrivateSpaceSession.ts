import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { isVaultLockDue, lockVaultWhenDue, returnToVault, scheduleVaultExitLock } from '../session/vaultLocks'

const CHECK_MS = 10_000

export type PrivateSpaceSession = ReturnType<typeof usePrivateSpaceSession>

/** The private space from opening its page to leaving it: what is known of it, whether it is open, when it locks. */
export function usePrivateSpaceSession() {
  const status = usePrivacyVaultStore((store) => store.status)
  const initError = usePrivacyVaultStore((store) => store.initError)
  const unlocked = usePrivacyVaultStore((store) => store.unlocked)
  const [isLoading, setIsLoading] = useState(true)
  const isRunning = useRef(false)
  // The first frame after a sleep comes before any timer.
  const canEnter = unlocked && !isVaultLockDue()

  const load = async () => {
    if (isRunning.current) return
    isRunning.current = true
    setIsLoading(true)
    await usePrivacyVaultStore.getState().init()
    isRunning.current = false
    setIsLoading(false)
  }
  const begin = useEffectEvent(() => void load())
  useEffect(() => {
    begin()
    return networkService.addListener(({ connected }) => {
      if (connected && usePrivacyVaultStore.getState().initError) begin()
    })
  }, [])

  useLayoutEffect(() => {
    returnToVault()
    return scheduleVaultExitLock
  }, [])

  useEffect(() => {
    if (!unlocked) return undefined
    lockVaultWhenDue()
    const timer = setInterval(lockVaultWhenDue, CHECK_MS)
    const stopWatching = AppActivityStore.subscribe(() => {
      if (AppActivityStore.getSnapshot().foreground) return
      appLogger.info('[PrivacyVault] App 锁屏/退到后台，立即锁定')
      usePrivacyVaultStore.getState().clear()
    })
    // Also in the picture viewer, which stands beside this page.
    const isOver = new AbortController()
    for (const name of ['pointerdown', 'keydown', 'wheel', 'scroll'])
      window.addEventListener(name, noteActivity, { capture: true, passive: true, signal: isOver.signal })
    return () => {
      clearInterval(timer)
      isOver.abort()
      stopWatching()
    }
  }, [unlocked])

  const lock = () => {
    usePrivacyVaultStore.getState().clear()
    appRouter.replace('/drive')
  }
  return {
    status,
    initError,
    isLoading,
    retry: () => void load(),
    canEnter,
    lock,
    /** The space was closed in its settings; the login password opens the next one. */
    leaveClosed: () => {
      lock()
      void usePrivacyVaultStore.getState().init()
    },
  }
}

/** A touch after too long a rest locks, in place of starting the time anew. */
function noteActivity(): void {
  if (!lockVaultWhenDue()) usePrivacyVaultStore.getState().touch()
}
