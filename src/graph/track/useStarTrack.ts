import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { MilestonesApi, type Milestone } from '@/services/MilestonesApi'
import { useIsMounted } from '@/ui/useIsMounted'

const PAGE_SIZE = 100
/** So long the server may take to read all records. */
const DISTILLING_MS = 8000

interface Track {
  items: readonly Milestone[]
  total: number
}

export function useStarTrack() {
  const [track, setTrack] = useState<Track>()
  const [hasFailed, setHasFailed] = useState(false)
  const [isDistilling, setDistilling] = useState(false)
  const isMounted = useIsMounted()
  const newest = useRef(0)

  const load = ({ isQuiet = false } = {}): Promise<void> => {
    const own = ++newest.current
    const show = (answer: Track) => {
      if (own !== newest.current) return
      setTrack(answer)
      setHasFailed(false)
    }
    const fail = (failure: unknown) => {
      if (isQuiet) return
      appLogger.error('[Milestone] Failed to load', { error: failureText(failure) })
      if (own === newest.current) setHasFailed(true)
    }
    return MilestonesApi.list(PAGE_SIZE).then(show, fail)
  }
  const begin = useEffectEvent(() => void load())
  useEffect(() => begin(), [])
  // Another device may have distilled since; the dot in the header says so. What stands outlasts a failure.
  useRefreshOnFocus({ active: true, onRefresh: () => void load({ isQuiet: !!track && !hasFailed }) })

  const distil = async () => {
    if (isDistilling) return
    setDistilling(true)
    try {
      await MilestonesApi.generate()
      await new Promise((resolve) => setTimeout(resolve, DISTILLING_MS))
      if (isMounted()) await load()
    } catch (failure) {
      appLogger.error('[Milestone] Failed to generate', { error: failureText(failure) })
    }
    setDistilling(false)
  }

  const remove = async (id: string) => {
    try {
      await MilestonesApi.remove(id)
      // An answer on its way may still hold it.
      newest.current += 1
      setTrack((now) => now && { items: now.items.filter((item) => item.id !== id), total: Math.max(0, now.total - 1) })
    } catch (failure) {
      appLogger.error('[Milestone] Failed to delete', { error: failureText(failure) })
    }
  }

  return { track, hasFailed, isDistilling, load, distil, remove }
}
