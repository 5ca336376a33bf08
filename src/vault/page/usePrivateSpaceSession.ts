import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { isVaultLockDue, lockVaultWhenDue, returnToVault, scheduleVaultExitLock } from '../session/vaultLocks'

const CHECK_MS = 10_000

export type PrivateSpaceSession = ReturnType<typeof usePrivateSpaceSession>

/**
 * The state of the private space while its page is open: its status, whether it is unlocked, and when it locks
 * automatically.
 */
export function usePrivateSpaceSession() {
  const status = usePrivacyVaultStore((store) => store.status)
  const initError = usePrivacyVaultStore((store) => store.initError)
  const unlocked = usePrivacyVaultStore((store) => store.unlocked)
  const [isLoading, setIsLoading] = useState(true)
  const isRunning = useRef(false)
  // After the device wakes up, the page may render before any timer has locked the space. So the time is checked here
  // too.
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
    // Listens on the window, because the image viewer is rendered outside this page.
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
    /**
     * Call this after the user has turned off the space in its settings, which deletes the PIN or pattern. The next
     * visit then asks for the login password.
     */
    leaveClosed: () => {
      lock()
      void usePrivacyVaultStore.getState().init()
    },
  }
}

/** If the space has been idle for too long, a touch locks it instead of restarting the idle time. */
function noteActivity(): void {
  if (!lockVaultWhenDue()) usePrivacyVaultStore.getState().touch()
}
