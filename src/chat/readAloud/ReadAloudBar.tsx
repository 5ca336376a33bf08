/*
 * Draws the playback controls from the state in `useReadAloudStore` and sends the user's actions
 * to `readAloud`, keeping no playback state of its own. While the first audio is loading there is
 * only the summary and a close button, since there is nothing to seek or pause yet. Afterwards
 * `PlaybackRow` takes over, with the same two elements placed inside the shared audio row.
 */
import { LoaderCircle, X } from 'lucide-react'
import { AudioPlaybackRow } from '@/media/audio/AudioPlaybackRow'
import { useAudioSeekBar } from '@/media/audio/useAudioSeekBar'
import { cn } from '@/ui/cn'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { readAloud } from './readAloud'
import { formatReadAloudClock, readAloudProgress } from './readAloudProgress'
import { openReadAloudTextSheet } from './readAloudTextSheetStore'
import { useReadAloudStore } from './useReadAloudStore'

interface ReadAloudBarProps {
  className?: string
  /**
   * Changes only the accessible label and the test id. The position on the screen comes from the
   * parent element.
   */
  floating?: boolean
}

/** CSS selector of the button that opens the full text. */
export const READ_ALOUD_SUMMARY = '[data-read-aloud-status] [aria-haspopup]'

/** Shows what is being read aloud, with controls to pause, seek and stop. Renders nothing if nothing is being read. */
export function ReadAloudBar({ className, floating = false }: ReadAloudBarProps) {
  // Selects just the status, so a change of progress doesn't render this outer part again.
  // `PlaybackRow` reads the whole store and follows the progress.
  const status = useReadAloudStore((state) => state.status)
  if (status === 'idle') return null
  return (
    <div
      role="group"
      aria-label={floating ? '朗读播放条' : '朗读状态'}
      data-testid={floating ? 'read-aloud-floating-bar' : 'read-aloud-bar'}
      data-read-aloud-status={status}
      data-surface="raised"
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      className={cn('overflow-hidden rounded-card', className)}
    >
      {status === 'loading' ? (
        <div className="flex min-h-touch items-center gap-1 pl-3">
          <Summary />
          <CloseButton />
        </div>
      ) : (
        <PlaybackRow />
      )}
    </div>
  )
}

function PlaybackRow() {
  const reading = useReadAloudStore()
  const isPlaying = reading.status === 'playing'
  const { fraction, duration, canSeek, elapsedAt } = readAloudProgress(reading)
  // The row below takes its progress and its spoken time from the `shownFraction` of this seek
  // bar, not from `fraction`, so both describe the same position.
  const seekBar = useAudioSeekBar({
    enabled: canSeek,
    fraction,
    duration,
    stepSeconds: 5,
    onSeek: readAloud.seekToProgress,
  })
  // Shown only if the duration isn't 0. Until then a dash takes its place and the text for screen
  // readers stays empty.
  const total = formatReadAloudClock(duration)
  return (
    <AudioPlaybackRow
      isPlaying={isPlaying}
      progress={seekBar.shownFraction}
      timeText={duration ? total : '—'}
      srText={duration ? `${formatReadAloudClock(elapsedAt(seekBar.shownFraction))} / ${total}` : ''}
      playLabel="继续朗读"
      pauseLabel="暂停朗读"
      seekBar={seekBar}
      onToggle={isPlaying ? readAloud.pause : readAloud.resume}
      controls={{ summary: <Summary />, close: <CloseButton /> }}
    />
  )
}

function Summary() {
  const { status, chunkCount, preview } = useReadAloudStore()
  const isLoading = status === 'loading'
  // The status text is visible only while loading. In the other states it is hidden visually but
  // stays in the live region, so that screen readers can still announce a change between playing
  // and paused.
  const text = {
    idle: '',
    loading: chunkCount > 1 ? '正在生成首段语音…' : '正在生成语音…',
    playing: '正在朗读',
    paused: '已暂停朗读',
  }[status]
  return (
    <button
      type="button"
      aria-label="查看完整朗读内容"
      title="查看完整朗读内容"
      aria-haspopup="dialog"
      onClick={(event) => openReadAloudTextSheet(event.currentTarget)}
      className="relative flex min-h-touch min-w-0 flex-1 items-center gap-2 text-left text-sm"
    >
      {isLoading && <LoaderCircle size={15} className="shrink-0 animate-spin text-muted-foreground" aria-hidden />}
      <span aria-live="polite" className={isLoading ? 'shrink-0' : 'sr-only'}>
        {text}
      </span>
      <span className={cn('truncate', isLoading && 'text-muted-foreground')}>{preview}</span>
    </button>
  )
}

const CloseButton = () => (
  <button
    type="button"
    aria-label="关闭朗读"
    title="关闭朗读"
    onClick={readAloud.stop}
    className="relative grid size-touch shrink-0 place-items-center text-muted-foreground hover:text-foreground"
  >
    <X size={16} aria-hidden />
  </button>
)
