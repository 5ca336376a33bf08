import { useRef, useState } from 'react'
import { isAbortLikeError } from '@/core/log/networkFailures'
import { formatDurationClock, formatSecondsCompact } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { useCorsSource } from '../useCorsSource'
import { usePauseWhenHidden } from '../usePauseWhenHidden'
import { AudioPlaybackRow } from './AudioPlaybackRow'
import { useAudioSeekBar } from './useAudioSeekBar'

interface InlineAudioPlayerProps {
  src: string
  label?: string
  className?: string
  onError?: () => void
}

const STEP_SECONDS = 5

/** A recording within a text or a card. */
export const InlineAudioPlayer = (props: InlineAudioPlayerProps) => <Player key={props.src} {...props} />

function Player({ src, label = '音频', className, onError }: InlineAudioPlayerProps) {
  const audio = useRef<HTMLAudioElement>(null)
  const [state, setState] = useState<'idle' | 'loading' | 'playing' | 'failed'>('idle')
  const [duration, setDuration] = useState(0)
  const [currentTime, setCurrentTime] = useState(0)
  const { source, retryWithoutCors } = useCorsSource(src)
  usePauseWhenHidden(() => audio.current?.pause())
  const seekBar = useAudioSeekBar({
    enabled: duration > 0,
    fraction: duration ? currentTime / duration : 0,
    stepSeconds: STEP_SECONDS,
    duration,
    onSeek: (fraction) => {
      if (audio.current) audio.current.currentTime = fraction * duration
    },
  })

  const fail = () => {
    setState('failed')
    onError?.()
  }
  const toggle = () => {
    const element = audio.current
    if (!element) return
    if (!element.paused) {
      element.pause()
      return
    }
    setState('loading')
    element.play().catch((refusal: unknown) => {
      // Not an error: a later press interrupted `play()`.
      if (isAbortLikeError(refusal)) setState('idle')
      else fail()
    })
  }

  if (state === 'failed')
    return (
      <p role="status" className="text-sm text-muted-foreground">
        音频播放失败
      </p>
    )
  const shown = seekBar.shownFraction
  return (
    <div
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      onClick={(event) => event.stopPropagation()}
      className={cn('rounded-inner bg-fill text-sm', className)}
    >
      <audio
        ref={audio}
        {...source}
        preload="metadata"
        onDurationChange={({ currentTarget }) =>
          setDuration(Number.isFinite(currentTarget.duration) ? currentTarget.duration : 0)
        }
        onTimeUpdate={({ currentTarget }) => setCurrentTime(currentTarget.currentTime)}
        onWaiting={() => setState('loading')}
        onPlaying={() => setState('playing')}
        onPause={() => setState('idle')}
        onEnded={() => setState('idle')}
        onError={() => {
          if (!retryWithoutCors()) fail()
        }}
      />
      <AudioPlaybackRow
        isPlaying={state === 'playing'}
        loading={state === 'loading'}
        progress={shown}
        timeText={duration ? formatSecondsCompact(duration) : '—'}
        srText={`${formatDurationClock(shown * duration)} / ${formatDurationClock(duration)}`}
        playLabel={`播放音频：${label}`}
        pauseLabel={`暂停音频：${label}`}
        seekBar={seekBar}
        onToggle={toggle}
      />
    </div>
  )
}
