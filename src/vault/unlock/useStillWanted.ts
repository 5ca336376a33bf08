import { useCallback, useEffect, useEffectEvent, useRef } from 'react'
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import type { StillWanted } from './enterVault'

/**
 * Call the returned function when an unlock starts. It returns a check that turns false when the user leaves the page
 * or the app.
 */
export function useStillWanted(onAppLeft: () => void): () => StillWanted {
  const visit = useRef(0)
  const handleAppLeft = useEffectEvent(onAppLeft)
  useEffect(() => {
    const end = () => {
      visit.current += 1
    }
    const stopWatching = AppActivityStore.subscribe(() => {
      if (AppActivityStore.getSnapshot().foreground) return
      end()
      handleAppLeft()
    })
    return () => {
      end()
      stopWatching()
    }
  }, [])
  return useCallback(() => {
    const mine = visit.current
    return () => visit.current === mine
  }, [])
}
