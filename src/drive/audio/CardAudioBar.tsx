import { formatDurationClock, formatSecondsCompact } from '@/core/text/dateTexts'
import { AudioPlaybackRow } from '@/media/audio/AudioPlaybackRow'
import { useAudioSeekBar } from '@/media/audio/useAudioSeekBar'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'

interface CardAudioBarProps {
  isPlaying: boolean
  loading?: boolean
  currentTime: number
  /** Seconds; 0 while unknown. */
  duration: number
  canSeek?: boolean
  playLabel: string
  pauseLabel: string
  onToggle: () => void
  onSeek: (seconds: number) => void
}

/** The playing part of a card with sound. */
export function CardAudioBar({ duration, currentTime, canSeek = true, onSeek, ...row }: CardAudioBarProps) {
  const seekBar = useAudioSeekBar({
    enabled: canSeek && duration > 0,
    fraction: duration > 0 ? currentTime / duration : 0,
    stepSeconds: 5,
    duration,
    onSeek: (fraction) => onSeek(fraction * duration),
  })
  const shown = seekBar.shownFraction
  return (
    <div
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      onClick={(event) => event.stopPropagation()}
      className="mt-2.5 overflow-hidden rounded-inner bg-fill"
    >
      <AudioPlaybackRow
        {...row}
        progress={shown}
        timeText={formatSecondsCompact(duration)}
        srText={`${formatDurationClock(shown * duration)} / ${formatDurationClock(duration)}`}
        seekBar={seekBar}
      />
    </div>
  )
}
