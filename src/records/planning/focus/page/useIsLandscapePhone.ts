import { useSyncExternalStore } from 'react'
import { isMobileUserAgent } from '@/core/platform/platform'

const LOW_HEIGHT = 600

const watch = (onChange: () => void) => {
  window.addEventListener('resize', onChange)
  window.addEventListener('orientationchange', onChange)
  return () => {
    window.removeEventListener('resize', onChange)
    window.removeEventListener('orientationchange', onChange)
  }
}

/** Whether the ring and its controls are shown side by side, because there is too little height for both. */
export const useIsLandscapePhone = (): boolean =>
  useSyncExternalStore(
    watch,
    () => window.innerWidth > window.innerHeight && (isMobileUserAgent() || window.innerHeight < LOW_HEIGHT),
  )
