import { useEffect, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { formatDurationClock, formatSecondsCompact } from '@/core/text/dateTexts'
import { AudioPlaybackRow } from '@/media/audio/AudioPlaybackRow'
import { fadeInAudio, fadeOutAudio } from '@/media/audio/fadeAudio'
import { useAudioSeekBar } from '@/media/audio/useAudioSeekBar'

interface CallRecordingPlayerProps {
  audioUrl: string
  /** The call's length, until the recording tells its own. */
  fallbackSeconds: number
}

interface Fade {
  isOut: boolean
  cancel: () => void
}

/** The whole call to listen to again. */
export function CallRecordingPlayer({ audioUrl, fallbackSeconds }: CallRecordingPlayerProps) {
  const audio = useRef<HTMLAudioElement>(null)
  const fade = useRef<Fade>(undefined)
  const [isPlaying, setPlaying] = useState(false)
  const [currentTime, setCurrentTime] = useState(0)
  const [knownDuration, setKnownDuration] = useState(0)
  const duration = knownDuration || fallbackSeconds

  const endFade = () => {
    fade.current?.cancel()
    fade.current = undefined
  }
  useEffect(() => {
    const pauseHidden = () => {
      if (!document.hidden) return
      endFade()
      audio.current?.pause()
    }
    document.addEventListener('visibilitychange', pauseHidden)
    return () => {
      document.removeEventListener('visibilitychange', pauseHidden)
      endFade()
    }
  }, [])

  const play = (element: HTMLAudioElement) => {
    endFade()
    element.play().catch((error: unknown) => {
      appLogger.warn('[CallCard] 播放通话录音失败', { error })
      endFade()
    })
    fade.current = { isOut: false, cancel: fadeInAudio(element) }
  }
  const toggle = () => {
    const element = audio.current
    if (!element) return
    if (!isPlaying || fade.current?.isOut) {
      play(element)
      return
    }
    endFade()
    const cancel = fadeOutAudio(element, () => {
      fade.current = undefined
      element.pause()
    })
    fade.current = { isOut: true, cancel }
  }
  const seekBar = useAudioSeekBar({
    enabled: knownDuration > 0,
    fraction: duration > 0 ? currentTime / duration : 0,
    duration,
    stepSeconds: 5,
    onSeek(fraction) {
      if (!audio.current) return
      audio.current.currentTime = fraction * duration
      setCurrentTime(fraction * duration)
    },
  })
  return (
    // A press on the recording is not one on the card.
    <div
      data-no-panel-swipe
      className="rounded-inner bg-fill text-xs"
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => event.stopPropagation()}
    >
      <audio
        ref={audio}
        src={audioUrl}
        preload="metadata"
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onTimeUpdate={(event) => setCurrentTime(event.currentTarget.currentTime)}
        onLoadedMetadata={({ currentTarget: { duration: length } }) => {
          if (Number.isFinite(length)) setKnownDuration(length)
        }}
        onEnded={() => {
          endFade()
          setPlaying(false)
          setCurrentTime(0)
        }}
      />
      <AudioPlaybackRow
        isPlaying={isPlaying}
        progress={seekBar.shownFraction}
        timeText={formatSecondsCompact(duration)}
        srText={`${formatDurationClock(currentTime)} / ${formatDurationClock(duration)}`}
        playLabel="播放录音"
        pauseLabel="暂停录音"
        seekBar={seekBar}
        onToggle={toggle}
      >
        <span>完整通话录音</span>
      </AudioPlaybackRow>
    </div>
  )
}
