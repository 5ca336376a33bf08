import { useRef, useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { ThumbnailBackfill } from '../files/DriveSpace'

const EVERY_MS = 3000
const MAX_POLLS = 30

interface CoverProgressOptions {
  /** Requests how many covers are still being generated. */
  ask: () => Promise<ThumbnailBackfill>
  /** Reloads the list, which then has all covers. */
  onDone: () => Promise<unknown>
}

/** Polls until all video covers are generated, and then reloads the list. */
export function useVideoCoverProgress(options: CoverProgressOptions): {
  missing: number
  /** Call this whenever the first page of the list is loaded, with the `thumbnailBackfill` of its response. */
  hear: (covers: ThumbnailBackfill) => void
} {
  const [{ missing, polls }, setProgress] = useState({ missing: 0, polls: 0 })
  // The final reload also calls `hear`, which must not start the polling again.
  const isOwnReload = useRef(false)
  const hear = (covers: ThumbnailBackfill) => {
    if (!isOwnReload.current) setProgress({ missing: covers?.pending ?? 0, polls: 0 })
  }
  const finish = async () => {
    setProgress({ missing: 0, polls: 0 })
    isOwnReload.current = true
    await options.onDone()
    isOwnReload.current = false
  }
  const poll = async () => {
    try {
      const covers = await options.ask()
      if (!covers || covers.pending <= 0 || covers.running <= 0) await finish()
      else setProgress({ missing: polls + 1 < MAX_POLLS ? covers.pending : 0, polls: polls + 1 })
    } catch (failure) {
      appLogger.warn('[Drive-Video] 查询封面生成进度失败', { error: failureText(failure) })
      setProgress({ missing: 0, polls: 0 })
    }
  }
  usePolling({ enabled: missing > 0, intervalMs: EVERY_MS, pollImmediately: false, onPoll: poll })
  return { missing, hear }
}
