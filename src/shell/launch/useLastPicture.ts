import { useEffect } from 'react'
import { keepLastPicture } from './lastPicture'
import { useLaunchReadyStore } from './launchReadyStore'

/** Keeps the look of the home page whenever the app is left from it. */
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
