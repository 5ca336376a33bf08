import { useEffect } from 'react'
import { saveHomeSnapshot } from './homeSnapshot'
import { useLaunchReadyStore } from './launchReadyStore'

/** Saves a snapshot of the home page whenever the user leaves the app while that page is shown. */
export function useHomeSnapshot(): void {
  const isReady = useLaunchReadyStore(({ contentReady }) => contentReady)
  useEffect(() => {
    if (!isReady) return
    const keep = () => {
      if (document.visibilityState === 'hidden' && location.pathname === '/') saveHomeSnapshot()
    }
    document.addEventListener('visibilitychange', keep)
    return () => document.removeEventListener('visibilitychange', keep)
  }, [isReady])
}
