import { useEffect } from 'react'
import { AppActivityStore } from '@/core/activity/AppActivityStore'

const PAUSE_MS = 1_500

type DataSaving = { connection?: { saveData?: boolean } }

/** Preloads the code of the pages, one after the other and with pauses, so that they open at once, even offline. */
export function usePreloadPages(preloads: readonly (() => Promise<unknown>)[], isAuthenticated: boolean): void {
  useEffect(() => {
    if (!isAuthenticated || (navigator as DataSaving).connection?.saveData) return
    const waiting = [...preloads]
    let timer: ReturnType<typeof setTimeout> | undefined
    let isLoading = false
    const arm = () => {
      clearTimeout(timer)
      const { foreground, online } = AppActivityStore.getSnapshot()
      if (!isLoading && waiting.length && foreground && online) timer = setTimeout(() => void load(), PAUSE_MS)
    }
    const load = async () => {
      isLoading = true
      await waiting
        .shift()?.()
        .catch(() => undefined)
      isLoading = false
      arm()
    }
    const stopWatching = AppActivityStore.subscribe(arm)
    arm()
    return () => {
      waiting.length = 0
      clearTimeout(timer)
      stopWatching()
    }
  }, [preloads, isAuthenticated])
}
