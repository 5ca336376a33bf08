/*
 * Holds the state for selecting a part of a video: its source and length, the selected range, the
 * visible part of the timeline and the playback position. The server's response fills it until the
 * user changes the selection or uploads another video. The player's metadata then corrects the
 * length and the end of the range. `player` and `events` must both be attached to the same video
 * element, because the playback state and the stop at the end of the selection depend on its
 * events.
 */
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { clamp } from '@/core/clamp'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { WorkoutApi, type WorkoutClipSource } from '@/services/WorkoutApi'
import { useBusy } from '@/ui/form/useBusy'
import { focusOn, isLongEnough, keepVisible, moveEnd, moveStart, type Range, type View } from './clipView'

/**
 * Times are in seconds. A `duration` of 0 means that the length isn't known yet.
 */
interface Trim {
  sourceFileId?: string
  sourceUrl?: string
  duration: number
  range: Range
  view: View
}

function trimOf(source: WorkoutClipSource): Trim {
  const { sourceFileId, sourceUrl, sourceDuration: duration = 0, startSec = 0, durationSec } = source
  const start = Math.max(0, startSec)
  // A start of 5 with a length of 10 selects 5 to 15. Without a length the selection runs to the
  // end of the source. If that is unknown too, the end is 0 until `onLoadedMetadata` replaces it.
  const range = { start, end: durationSec ? start + durationSec : duration }
  return { sourceFileId, sourceUrl: sourceUrl ?? undefined, duration, range, view: focusOn(range, duration) }
}

const NOTHING = trimOf({})

/** The video of a step, and the part of it that is selected as the demonstration. */
export function useClipTrim(planId: string, stepId: string) {
  const query = useLocalFirstQuery({
    key: ['workout', 'plan', { id: planId, stepId }],
    schema: 1,
    fetcher: () => WorkoutApi.getStepClipSource(planId, stepId),
    policy: { ttlMs: 10 * 60_000 },
  })
  const isOnline = useOnlineStatus()
  const [trim, setTrim] = useState(NOTHING)
  const [taken, setTaken] = useState<WorkoutClipSource>()
  // A late response must not undo the user's selection.
  const [isTouched, setTouched] = useState(false)
  // Sets the state during rendering, so the old selection isn't painted first. `taken` makes sure
  // that the same response is applied once, which also ends the repeated rendering.
  if (query.data && query.data !== taken && !isTouched) {
    setTaken(query.data)
    setTrim(trimOf(query.data))
  }

  const player = useRef<HTMLVideoElement>(null)
  const [time, setTime] = useState(0)
  const [isPlaying, setPlaying] = useState(false)
  // The position at which playback stops, set by `play`. Undefined if no stop is due.
  const stopAt = useRef<number>(undefined)
  const { duration, range } = trim

  const seek = (seconds: number) => {
    const next = clamp(seconds, 0, duration)
    if (player.current) player.current.currentTime = next
    // Updates the time at once instead of waiting for the player's next `timeupdate` event.
    setTime(next)
  }
  const play = (from: number) => {
    seek(from)
    stopAt.current = range.end
    // The promise is rejected if the browser blocks playback or a pause interrupts it. There is
    // nothing to undo, because `isPlaying` follows the player's events.
    player.current?.play().catch(() => undefined)
  }
  const pause = () => player.current?.pause()
  const toggle = () => {
    if (isPlaying) pause()
    else play(time < range.start || time >= range.end - 0.05 ? range.start : time)
  }

  const setView = (next: (view: View) => View) => setTrim((now) => ({ ...now, view: next(now.view) }))
  /** Moves one end of the selection. The player and the view follow. */
  const moveTo = (end: keyof Range, time: number) => {
    const next = end === 'start' ? moveStart(range, time) : moveEnd(range, time, duration)
    setTouched(true)
    setTrim((now) => ({ ...now, range: next, view: keepVisible(now.view, next[end], duration) }))
    // Seeks to the end that was actually set, which can differ from the requested time.
    seek(next[end])
  }
  const chooseAll = () => {
    setTouched(true)
    setTrim((now) => ({ ...now, range: { start: 0, end: duration }, view: { start: 0, span: duration } }))
    seek(0)
  }

  const events = {
    onLoadedMetadata: () => {
      const length = player.current!.duration
      // The player's length wins over the stored one, unless it is infinite or not a number, as it
      // can be for streams.
      const known = Number.isFinite(length) && length > 0 ? length : duration
      setTrim((now) => {
        // With a length of 60.5, a stored end of 62 becomes 60.5, and an end of 0 selects
        // everything up to 60.5.
        const chosen = { start: now.range.start, end: Math.min(now.range.end || known, known) }
        // The view is only computed here if no length was known before. Otherwise the user's zoom
        // would be lost.
        const view = now.duration ? now.view : focusOn(chosen, known)
        return { ...now, duration: known, range: chosen, view }
      })
      player.current!.currentTime = range.start
    },
    onTimeUpdate: () => {
      const now = player.current!.currentTime
      setTime(now)
      // `timeupdate` comes only a few times a second, so the position is usually already a little
      // past the end when this stops the player.
      if (stopAt.current === undefined || now < stopAt.current) return
      stopAt.current = undefined
      pause()
    },
    onPlay: () => setPlaying(true),
    onPause: () => setPlaying(false),
  }

  const upload = useMediaUpload()
  const isUploading = upload.isUploading || upload.isCompressing
  const pickSource = async (file: File) => {
    if (!isOnline) {
      toast.error('上传视频需要联网')
      return
    }
    try {
      const { id, url, duration: length } = await upload.uploadVideo(file)
      // Keeps a late response for the old source from replacing the uploaded video.
      setTouched(true)
      // Selects the whole new video. If the upload reports no length, the 0 stays until the player
      // has read the metadata.
      setTrim(trimOf({ sourceFileId: id, sourceUrl: url, sourceDuration: length ?? 0 }))
      toast.success('视频已就绪，拖动手柄选择区间')
    } catch (failure) {
      appLogger.error('[Workout] clip source upload failed', { error: failureText(failure) })
      toast.error('视频上传失败，请重试')
    }
  }

  const { isBusy: isSaving, run } = useBusy()
  const save = async () => {
    const { sourceFileId } = trim
    if (!isOnline) toast.error('保存需要联网')
    else if (!sourceFileId) toast.error('请先选择一段视频')
    else if (!isLongEnough(range)) toast.error('选区太短，请重新选择')
    else {
      // Floating-point errors could make the selection slightly shorter than the minimum of one second.
      const durationSec = Math.max(1, Number((range.end - range.start).toFixed(3)))
      const request = { sourceFileId, startSec: range.start, durationSec }
      const cut = async () => {
        try {
          await WorkoutApi.clipStep(planId, stepId, request)
        } catch (failure) {
          appLogger.error('[Workout] clip step failed', { error: failureText(failure) })
          toast.error(messageOf(failure, '保存失败，请重试'))
          // Passes the failure on to `run`, whose result decides below whether the page is left.
          throw failure
        }
      }
      if (!(await run(cut))) return
      toast.success('已更新动作示范片段')
      navigateBack(appRouter)
    }
  }

  return {
    query,
    isOnline,
    trim,
    player,
    events,
    time,
    isPlaying,
    seek,
    pause,
    toggle,
    // Starts at the beginning of the selection wherever the player is, unlike `toggle`.
    preview: () => play(range.start),
    setView,
    moveTo,
    chooseAll,
    pickSource,
    isUploading,
    progress: Math.round(upload.progress),
    save,
    isSaving,
  }
}

export type ClipTrim = ReturnType<typeof useClipTrim>
