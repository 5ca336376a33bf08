import type { ReactNode } from 'react'
import { formatDurationClock, formatSecondsCompact } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { AudioPlaybackRow } from './AudioPlaybackRow'
import { useAudioSeekBar } from './useAudioSeekBar'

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
  className?: string
  children?: ReactNode
}

export function CardAudioBar({ duration, currentTime, canSeek = true, onSeek, className, ...row }: CardAudioBarProps) {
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
      // A click on the bar must not count as a click on the card.
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => event.stopPropagation()}
      className={cn('overflow-hidden rounded-inner bg-fill', className)}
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
