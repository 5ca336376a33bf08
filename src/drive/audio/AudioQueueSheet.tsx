/*
 * Shows the player's playlist in a bottom sheet and starts the entry that the user taps. The
 * entries, the current position and the playing state come from the shared player store, while the
 * parent controls whether the sheet is open and says whether the list is still loading.
 */
import { Music, Pause } from 'lucide-react'
import { formatDurationClock } from '@/core/text/dateTexts'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { cn } from '@/ui/cn'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

interface AudioQueueSheetProps {
  open: boolean
  onClose: () => void
  /**
   * Changes the texts alone: tracks that are already in the playlist stay visible and can be
   * tapped while the rest loads.
   */
  isLoading: boolean
}

export function AudioQueueSheet({ open, onClose, isLoading }: AudioQueueSheetProps) {
  const { playlist, playlistIndex, isPlaying, playAtIndex } = useAudioPlayerStore()
  // Left undefined for an empty playlist, so the subtitle doesn't announce zero entries.
  const count = playlist.length ? `共 ${playlist.length} 条音频` : undefined
  return (
    <BottomSheet open={open} onClose={onClose} title="音频列表" subtitle={isLoading ? '加载中...' : count}>
      {!playlist.length && (
        <p className="py-8 text-center text-sm text-muted-foreground">{isLoading ? '加载中...' : '暂无音频'}</p>
      )}
      <ol className="-mx-3">
        {playlist.map(({ id, title, filename, duration }, index) => {
          // Compared by position, the same value that `playAtIndex` takes. With an index of -1, no
          // row is highlighted.
          const isCurrent = index === playlistIndex
          // The icon reflects state and isn't a pause button: a tap on the current row calls
          // `playAtIndex` like any other.
          const Icon = isCurrent && isPlaying ? Pause : Music
          return (
            <li key={id}>
              <button
                type="button"
                aria-current={isCurrent || undefined}
                onClick={() => {
                  onClose()
                  playAtIndex(index)
                }}
                className={cn(
                  'ui-control flex min-h-row w-full items-center gap-3 rounded-control px-3 text-left text-sm hover:bg-fill',
                  isCurrent && 'bg-primary-soft',
                )}
              >
                <Icon size={18} aria-hidden className={isCurrent ? 'text-primary' : 'text-muted-foreground'} />
                <span className={cn('min-w-0 flex-1 truncate', isCurrent && 'font-semibold')}>{title || filename}</span>
                {isCurrent && <span className="text-xs text-primary">{isPlaying ? '播放中' : '当前'}</span>}
                {duration ? (
                  <span className="text-xs text-muted-foreground tabular-nums">{formatDurationClock(duration)}</span>
                ) : null}
              </button>
            </li>
          )
        })}
      </ol>
    </BottomSheet>
  )
}
