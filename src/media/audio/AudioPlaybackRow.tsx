import { AudioLines, LoaderCircle, Pause } from 'lucide-react'
import { useId, type MouseEvent, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import type { AudioSeekBar } from './useAudioSeekBar'

interface AudioPlaybackRowProps {
  isPlaying: boolean
  loading?: boolean
  /** How much has been played, from 0 to 1. */
  progress: number
  timeText: string
  /** `timeText` for screen readers. */
  srText: string
  playLabel: string
  pauseLabel: string
  seekBar: AudioSeekBar
  onToggle: () => void
  /** Content between the icon and the time. */
  children?: ReactNode
  /** Shows a small play button, `summary` and `close` side by side, instead of one button as wide as the row. */
  controls?: { summary: ReactNode; close: ReactNode }
  compact?: boolean
  /** "top" rounds only the upper corners, for a row at the top of a card. */
  shape?: 'inherit' | 'top'
}

/** A recording in one line: tap to play, drag along it to seek. */
export function AudioPlaybackRow(props: AudioPlaybackRowProps) {
  const { isPlaying, loading = false, seekBar, onToggle, controls, compact = false, shape = 'inherit' } = props
  const descriptionId = useId()
  const isSmall = compact || controls !== undefined
  const label = isPlaying ? props.pauseLabel : props.playLabel
  const button = {
    type: 'button' as const,
    'aria-label': label,
    'aria-describedby': descriptionId,
    'aria-busy': loading,
    title: label,
    onKeyDown: seekBar.onKeyDown,
  }
  const toggleOutsideButtons = ({ target }: MouseEvent) => {
    if (!(target instanceof Element && target.closest('button'))) onToggle()
  }
  const icon = <StateIcon isPlaying={isPlaying} isLoading={loading} isSmall={isSmall} />
  const time = (
    <span className={cn('ml-auto shrink-0 text-xs tabular-nums', isSmall && 'text-muted-foreground')}>
      {props.timeText}
    </span>
  )
  return (
    <div
      ref={seekBar.rowRef}
      data-voice-scrub
      data-audio-playback-row
      onMouseDown={seekBar.onMouseDown}
      onClickCapture={seekBar.onClickCapture}
      onClick={controls && toggleOutsideButtons}
      className={cn(
        'relative w-full overflow-hidden select-none',
        shape === 'top' ? 'rounded-t-card' : 'rounded-[inherit]',
        controls && 'flex min-h-9 cursor-pointer items-center gap-2 px-1.5',
      )}
    >
      <span
        aria-hidden="true"
        style={{ width: `${Math.min(100, Math.max(0, props.progress * 100))}%` }}
        className={cn(
          'pointer-events-none absolute inset-y-0 left-0 bg-current opacity-12',
          !seekBar.isDragging && 'transition-[width] duration-fast',
        )}
      />
      {controls ? (
        <>
          <button
            {...button}
            onClick={onToggle}
            className="relative grid h-full w-8 shrink-0 place-items-center -outline-offset-2"
          >
            <span className="grid size-7 place-items-center rounded-full bg-fill">{icon}</span>
          </button>
          {controls.summary}
          {time}
          {controls.close}
        </>
      ) : (
        <button
          {...button}
          onClick={onToggle}
          className={cn(
            'relative flex w-full items-center gap-2 px-3 text-left -outline-offset-2',
            compact ? 'h-8' : 'min-h-touch',
          )}
        >
          {icon}
          {props.children}
          {time}
        </button>
      )}
      <span id={descriptionId} className="sr-only">
        {props.srText}
      </span>
    </div>
  )
}

function StateIcon({ isPlaying, isLoading, isSmall }: { isPlaying: boolean; isLoading: boolean; isSmall: boolean }) {
  if (isLoading) return <LoaderCircle size={isSmall ? 15 : 19} className="shrink-0 animate-spin" aria-hidden="true" />
  if (isPlaying) return <Pause size={isSmall ? 15 : 19} className="shrink-0" aria-hidden="true" />
  return <AudioLines size={isSmall ? 17 : 21} className="shrink-0" aria-hidden="true" />
}
