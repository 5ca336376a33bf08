import { useEffect, useRef, useState, type ReactNode } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { isAbortLikeError } from '@/core/log/networkFailures'
import { playMedia } from '../playMedia'
import { useCorsSource } from '../useCorsSource'
import { usePauseWhenHidden } from '../usePauseWhenHidden'
import { CardAudioBar } from './CardAudioBar'
import { fadeInAudio, fadeOutAudio } from './fadeAudio'

interface CardSoundProps {
  url: string
  /** The duration that is shown until the file's own duration is known. */
  expectedSeconds?: number
  playLabel: string
  pauseLabel: string
  /** The log message for a playback failure. */
  failed: string
  className?: string
  children?: ReactNode
}

/** A sound that plays in its card. It pauses while its page is hidden. */
export function CardSound({ url, expectedSeconds = 0, failed, ...bar }: CardSoundProps) {
  const element = useRef<HTMLAudioElement>(null)
  const fade = useRef<{ isOut: boolean; cancel: () => void }>(undefined)
  const [isPlaying, setPlaying] = useState(false)
  const [currentTime, setCurrentTime] = useState(0)
  const [duration, setDuration] = useState(0)
  const { source, retryWithoutCors } = useCorsSource(url)

  const readLength = ({ duration: seconds }: HTMLAudioElement) => setDuration(Number.isFinite(seconds) ? seconds : 0)
  // React calls `onDurationChange` only after it has mounted this component. The duration may load earlier, so it is
  // also read here.
  useEffect(() => {
    if (element.current) readLength(element.current)
  }, [])

  const endFade = () => {
    fade.current?.cancel()
    fade.current = undefined
  }
  const rest = () => {
    endFade()
    element.current?.pause()
  }
  usePauseWhenHidden(rest)
  useEffect(() => {
    const restHidden = () => document.hidden && rest()
    document.addEventListener('visibilitychange', restHidden)
    return () => {
      document.removeEventListener('visibilitychange', restHidden)
      endFade()
    }
  }, [])

  const toggle = () => {
    const audio = element.current
    if (!audio) return
    const isFadingOut = fade.current?.isOut
    endFade()
    if (!audio.paused && !isFadingOut) {
      fade.current = { isOut: true, cancel: fadeOutAudio(audio, () => audio.pause()) }
      return
    }
    fade.current = { isOut: false, cancel: fadeInAudio(audio) }
    playMedia(audio).catch((failure: unknown) => {
      endFade()
      if (!isAbortLikeError(failure)) appLogger.error(failed, { error: String(failure) })
    })
  }
  return (
    <>
      <audio
        ref={element}
        {...source}
        preload="metadata"
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onTimeUpdate={({ currentTarget }) => setCurrentTime(currentTarget.currentTime)}
        onDurationChange={({ currentTarget }) => readLength(currentTarget)}
        onError={retryWithoutCors}
        onEnded={({ currentTarget }) => {
          endFade()
          currentTarget.currentTime = 0
          setPlaying(false)
          setCurrentTime(0)
        }}
      />
      <CardAudioBar
        isPlaying={isPlaying}
        currentTime={currentTime}
        duration={duration || expectedSeconds}
        canSeek={duration > 0}
        onToggle={toggle}
        onSeek={(seconds) => {
          if (element.current) element.current.currentTime = seconds
          setCurrentTime(seconds)
        }}
        {...bar}
      />
    </>
  )
}
