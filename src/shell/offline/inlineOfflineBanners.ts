import { useEffect, useSyncExternalStore } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { PHONE_MAX_WIDTH } from '@/core/platform/layoutMode'

/**
 * The pages that currently show the connection status in their own header. Meanwhile the strip above the app is hidden.
 */
const shown = new Set<object>()
const listeners = new Set<() => void>()

function setShown(token: object, isShown: boolean): void {
  if (shown.has(token) === isShown) return
  if (isShown) shown.add(token)
  else shown.delete(token)
  listeners.forEach((listener) => listener())
}

export function useRegisterInlineOfflineBanner(active: boolean): void {
  const { visible } = usePageActivity()
  const isLive = active && visible
  useEffect(() => {
    if (!isLive) return
    const token = {}
    const measure = () => setShown(token, window.innerWidth <= PHONE_MAX_WIDTH)
    measure()
    window.addEventListener('resize', measure)
    window.addEventListener('orientationchange', measure)
    return () => {
      window.removeEventListener('resize', measure)
      window.removeEventListener('orientationchange', measure)
      setShown(token, false)
    }
  }, [isLive])
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const useInlineOfflineBannerVisible = (): boolean =>
  useSyncExternalStore(
    subscribe,
    () => shown.size > 0,
    () => false,
  )
