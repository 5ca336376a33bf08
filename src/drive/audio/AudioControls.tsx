/*
 * Draws the controls of the audio player: a seek bar with times, and below it the play mode, play
 * and list buttons. Playback state and actions come from the shared player store, while the length
 * and an ongoing swipe position come in as props. `Progress` turns pointer and keyboard input on
 * the bar into seeks in seconds, and the speed button is passed to it as a child so that it sits
 * between the two times.
 */
import { ListMusic, Pause, Play, Repeat, Repeat1, Shuffle } from 'lucide-react'
import type { MouseEvent, ReactNode } from 'react'
import { formatDurationClock } from '@/core/text/dateTexts'
import { useAudioPlayerStore, type PlayMode } from '@/media/audio/useAudioPlayerStore'
import { useAudioSeekBar } from '@/media/audio/useAudioSeekBar'
import { cn } from '@/ui/cn'
import { Spinner } from '@/ui/page/Spinner'
import { useDelayedFlag } from '@/ui/useDelayedFlag'

interface AudioControlsProps {
  /**
   * Length in seconds. 0 means that it isn't known yet: the bar then stays at the start and no
   * times are shown.
   */
  duration: number
  /** Position in seconds that a swipe currently seeks to. */
  scrubTime?: number
  onOpenList: () => void
}

/**
 * Typed as a full `Record`, so a new play mode doesn't compile until it has a label and an icon
 * here. `mark` is the small character under the icon, and `sequence` has none.
 */
const MODES: Record<PlayMode, { label: string; icon: typeof Repeat; mark?: string }> = {
  sequence: { label: '顺序播放（点击切换）', icon: Repeat },
  loop: { label: '单曲循环播放（点击切换）', icon: Repeat1, mark: '•' },
  shuffle: { label: '随机播放（点击切换）', icon: Shuffle, mark: '随' },
}

const SIDE_BUTTON = 'ui-control grid size-11 place-items-center rounded-full hover:bg-fill [&_svg]:size-6'

export function AudioControls({ duration, scrubTime, onOpenList }: AudioControlsProps) {
  const { isPlaying, playMode, playbackRate, toggle, cyclePlayMode, cycleSpeed } = useAudioPlayerStore()
  // The label names the current mode, not the one that a click switches to.
  const { label, icon: ModeIcon, mark } = MODES[playMode]
  const PlayIcon = isPlaying ? Pause : Play
  return (
    <div>
      <Progress duration={duration} scrubTime={scrubTime}>
        <button
          type="button"
          aria-label="切换播放速度"
          onClick={cycleSpeed}
          className={cn(
            'ui-control relative h-7 min-w-12 rounded-full bg-fill px-2 font-semibold text-foreground after:absolute after:inset-x-0 after:top-0 after:-bottom-3 hover:bg-fill-hover',
            playbackRate !== 1 && 'text-primary',
          )}
        >
          {playbackRate}x
        </button>
      </Progress>
      <div className="grid grid-cols-[1fr_auto_1fr] items-center pt-3">
        <button
          type="button"
          aria-label={label}
          title={label}
          aria-pressed={playMode !== 'sequence'}
          onClick={cyclePlayMode}
          className={cn(
            SIDE_BUTTON,
            'relative -ml-2.5',
            playMode === 'sequence' ? 'text-muted-foreground' : 'text-primary',
          )}
        >
          <ModeIcon aria-hidden />
          <span aria-hidden className="absolute bottom-0 text-2xs leading-3">
            {mark}
          </span>
        </button>
        <button
          type="button"
          aria-label={isPlaying ? '暂停' : '播放'}
          onClick={toggle}
          className="ui-control ui-pressable grid size-16 place-items-center rounded-full bg-action text-action-foreground hover:bg-action-hover"
        >
          <PlayIcon size={28} fill="currentColor" aria-hidden />
        </button>
        <button
          type="button"
          aria-label="音频列表"
          title="音频列表"
          onClick={onOpenList}
          className={cn(SIDE_BUTTON, '-mr-2.5 justify-self-end')}
        >
          <ListMusic aria-hidden />
        </button>
      </div>
    </div>
  )
}

interface ProgressProps extends Pick<AudioControlsProps, 'duration' | 'scrubTime'> {
  children: ReactNode
}

function Progress({ duration, scrubTime, children }: ProgressProps) {
  const { currentTime, loading, seek } = useAudioPlayerStore()
  // This flag matters while the duration is 0. Once the length is known, the row shows the times
  // even if the store is still loading.
  const isSlow = useDelayedFlag(loading, 500)
  // The hook works with fractions of the bar from 0 to 1, while the store works with seconds. The
  // conversion happens here in both directions, and the check for a duration above 0 avoids a
  // division by zero.
  const bar = useAudioSeekBar({
    enabled: duration > 0,
    duration,
    fraction: duration > 0 ? currentTime / duration : 0,
    stepSeconds: 5,
    onSeek: (fraction) => seek(fraction * duration),
  })
  // Compared with `undefined` because 0 is a valid swipe position: swiping back to the start must
  // show 0, not the bar's own position. A swipe takes precedence over the bar.
  const shown = scrubTime === undefined ? bar.shownFraction * duration : scrubTime
  const tap = ({ currentTarget, clientX }: MouseEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    // A bar without width or a track without a known length can't be converted to a time, so the
    // click is ignored. Otherwise the fraction is clamped to the bar: with left 20, width 300 and
    // a duration of 240, a click at x = 95 gives 75 / 300 = 0.25 and seeks to 60 seconds.
    if (width && duration) seek(Math.min(1, Math.max(0, (clientX - left) / width)) * duration)
  }
  // Capped at 100 so that a position slightly past the stated duration doesn't push the fill and
  // the knob out of the bar.
  const percent = duration > 0 ? Math.min(100, (shown / duration) * 100) : 0
  return (
    <>
      <div
        ref={bar.rowRef}
        role="slider"
        tabIndex={0}
        aria-label="播放进度"
        aria-valuemin={0}
        aria-valuemax={Math.round(duration)}
        aria-valuenow={Math.round(shown)}
        aria-valuetext={formatDurationClock(shown)}
        onMouseDown={bar.onMouseDown}
        onClickCapture={bar.onClickCapture}
        onClick={tap}
        onKeyDown={bar.onKeyDown}
        className="relative -mb-2 flex h-10 cursor-pointer items-center select-none"
      >
        <span className="absolute inset-x-0 h-1 rounded-full bg-fill-press" />
        <span className="absolute left-0 h-1 rounded-full bg-primary" style={{ width: `${percent}%` }} />
        <span className="absolute -ml-1.5 size-3 rounded-full bg-primary" style={{ left: `${percent}%` }} />
      </div>
      <div className="grid min-h-7 grid-cols-[1fr_auto_1fr] items-center text-xs text-muted-foreground tabular-nums">
        {duration > 0 ? (
          formatDurationClock(shown)
        ) : (
          <span className="flex items-center gap-1.5">
            {isSlow && (
              <>
                <Spinner className="size-4" />
                正在加载音频...
              </>
            )}
          </span>
        )}
        {children}
        <span className="text-right">{duration > 0 && formatDurationClock(duration)}</span>
      </div>
    </>
  )
}
