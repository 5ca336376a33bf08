import { useEffect } from 'react'
import { keepLastPicture } from './lastPicture'
import { useLaunchReadyStore } from './launchReadyStore'

/** Saves a snapshot of the home page whenever the user leaves the app while that page is shown. */
export function useLastPicture(): void {
  const isReady = useLaunchReadyStore(({ contentReady }) => contentReady)
  useEffect(() => {
    if (!isReady) return
    const keep = () => {
      if (document.visibilityState === 'hidden' && location.pathname === '/') keepLastPicture()
    }
    document.addEventListener('visibilitychange', keep)
    return () => document.removeEventListener('visibilitychange', keep)
  }, [isReady])
}
