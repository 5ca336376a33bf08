import { useEffect, useRef, useState, type ComponentProps } from 'react'
import { playMedia } from '../playMedia'

/** The functions with which a parent component controls the player. */
export interface VideoPlayerHandle {
  /** Also starts playback, unless `resumes` is false. */
  seekTo: (seconds: number, resumes?: boolean) => void
  play: () => void
  pause: () => void
  getCurrentTime: () => number
  showControls: () => void
}

export interface VideoPlaybackOptions {
  autoPlay?: boolean
  startAt?: number
  onTimeUpdate?: (seconds: number) => void
  onMetadata?: (facts: VideoFacts) => void
  /** Retries without CORS after an error. Returns false when nothing is left to try. */
  retryWithoutCors: () => boolean
  onError?: () => void
}

/** What the video element knows about its video; 0 is unknown. */
export interface VideoFacts {
  durationSec: number
  width: number
  height: number
}

const SMALL_JUMP_SECONDS = 0.5
const MAX_SEEK_MS = 1_500

const known = (value: number): number => (Number.isFinite(value) ? value : 0)

/** The state of a video element, and the functions that control it. */
export function useVideoPlayback(options: VideoPlaybackOptions) {
  const element = useRef<HTMLVideoElement>(null)
  const [isPlaying, setPlaying] = useState(false)
  /** With `autoPlay` it is true at first, so that no play button is shown before the video starts. */
  const [isWaiting, setWaiting] = useState(options.autoPlay ?? false)
  const [duration, setDuration] = useState(0)
  const [currentTime, setCurrentTime] = useState(0)
  const [areControlsOn, setControlsOn] = useState(true)
  const [isSeeking, setSeeking] = useState(false)
  /**
   * Cancels a seek whose position is still loading. Otherwise the video would play as soon as it has loaded, even if
   * the user has pressed pause.
   */
  const endSeek = useRef<() => void>(undefined)
  useEffect(() => () => endSeek.current?.(), [])

  const showControls = () => setControlsOn(true)
  /** Browsers may refuse to play without a tap. The play button is shown again then. */
  const play = () => {
    if (element.current) playMedia(element.current).catch(() => setSeeking(false))
  }
  const cancelSeek = () => {
    endSeek.current?.()
    endSeek.current = undefined
    setSeeking(false)
  }
  const seek = (target: number, resumes = false) => {
    const video = element.current
    if (!video) return
    const goesOn = resumes || isSeeking || !video.paused
    cancelSeek()
    const to = Math.min(Math.max(target, 0), duration || Number.MAX_SAFE_INTEGER)
    setCurrentTime(to)
    if (!goesOn || Math.abs(video.currentTime - to) < SMALL_JUMP_SECONDS) {
      video.currentTime = to
      if (goesOn && video.paused) play()
      return
    }
    // Some phones play the sound of the old position until the new one is loaded, so the video is paused until then.
    setSeeking(true)
    video.pause()
    const arrive = () => {
      endSeek.current?.()
      play()
    }
    const timer = setTimeout(arrive, MAX_SEEK_MS)
    video.addEventListener('seeked', arrive)
    endSeek.current = () => {
      clearTimeout(timer)
      video.removeEventListener('seeked', arrive)
    }
    video.currentTime = to
  }
  const toggle = () => {
    const video = element.current
    showControls()
    if (!video) return
    if (isSeeking) cancelSeek()
    else if (video.paused) play()
    else video.pause()
  }
  const rest = () => {
    setPlaying(false)
    setWaiting(false)
    showControls()
  }

  const events: ComponentProps<'video'> = {
    onLoadedMetadata: ({ currentTarget: video }) => {
      const durationSec = known(video.duration)
      if (options.startAt && durationSec) video.currentTime = Math.min(options.startAt, durationSec)
      setDuration(durationSec)
      options.onMetadata?.({ durationSec, width: video.videoWidth, height: video.videoHeight })
    },
    onDurationChange: ({ currentTarget: video }) => setDuration(known(video.duration)),
    onTimeUpdate: ({ currentTarget: video }) => {
      setCurrentTime(video.currentTime)
      options.onTimeUpdate?.(video.currentTime)
    },
    onPlay: () => {
      setPlaying(true)
      setSeeking(false)
      showControls()
    },
    onPause: rest,
    onEnded: rest,
    onWaiting: () => setWaiting(true),
    onPlaying: () => setWaiting(false),
    onCanPlayThrough: () => setWaiting(false),
    // Some phones stop loading until the user presses play. The spinner is hidden then, because it would never end.
    onSuspend: () => setWaiting(false),
    onError: () => {
      if (options.retryWithoutCors()) return
      rest()
      options.onError?.()
    },
  }
  const handle: VideoPlayerHandle = {
    seekTo: (seconds, resumes = true) => seek(seconds, resumes),
    play,
    pause: () => {
      cancelSeek()
      element.current?.pause()
    },
    getCurrentTime: () => element.current?.currentTime ?? 0,
    showControls,
  }
  return {
    element,
    events,
    handle,
    /** It stays true while the video is paused during a seek. */
    isPlaying: isPlaying || isSeeking,
    isWaiting,
    duration,
    currentTime,
    areControlsOn,
    setControlsOn,
    seek,
    toggle,
  }
}

export type VideoPlayback = ReturnType<typeof useVideoPlayback>
