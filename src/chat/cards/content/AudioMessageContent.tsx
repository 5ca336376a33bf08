/*
 * Shows an audio file as a card with two parts: the upper one opens the player page, the lower one
 * plays the sound in place. Title, address and duration are each taken from the first source that
 * has them. `useMessagePlayback` supplies the playback state and the seek bar, and the row's
 * toggle hands the paused time and the media details back to the parent.
 */
import { Music } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { formatDurationClock } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'
import { AudioPlaybackRow } from '@/media/audio/AudioPlaybackRow'
import { filePlayerAddress, playerAddress } from '@/media/audio/playerAddress'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { IconTile } from './IconTile'
import type { MessageContentProps } from './MessageContent'
import { PrivateContentPlaceholder } from './PrivateContentPlaceholder'
import { useMessagePlayback } from './useMessagePlayback'

/** A piece of music or a recording that was sent as a file. */
export function AudioMessageContent(props: MessageContentProps) {
  const { id, content, audioFile, audioFileId, error, privacyLocked, ...message } = props.message
  // `||` also skips empty strings, so a blank file name falls through to the message text.
  const name = audioFile?.filename || content || '音频'
  const title = audioFile?.title || name
  const url = message.audioUrl || audioFile?.url
  // `??` keeps a duration of 0 from the message instead of asking the file.
  const duration = message.duration ?? audioFile?.duration ?? 0
  // Must stay above the early returns, because React needs the same hooks in every render.
  const { isPlaying, pausedTime, seekBar } = useMessagePlayback(props, duration)
  // Comes before the address check, so a locked message shows the placeholder even if it has no
  // address.
  if (privacyLocked) return <PrivateContentPlaceholder filename={audioFile?.filename} height={76} />
  if (!url) return <p className="rounded-bubble bg-fill px-3.5 py-2.25 text-sm text-muted-foreground">音频加载失败</p>

  const fileId = audioFile?.id || audioFileId
  // Without a file id, the player is addressed by the message instead.
  const openPlayer = () => appRouter.push(fileId ? filePlayerAddress(fileId) : playerAddress(id))
  // At a fraction of 0.25 and a duration of 120 seconds, the first time stands for 30 seconds. The
  // visible text below is left empty while the duration is 0.
  const time = `${formatDurationClock(seekBar.shownFraction * duration)} / ${formatDurationClock(duration)}`
  // A missing artist or a size of 0 is dropped together with its separator.
  const facts = [audioFile?.artist, audioFile?.size && formatFileSize(audioFile.size)].filter(Boolean).join(' · ')
  return (
    <Surface
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      className={cn('w-72 max-w-full rounded-card text-sm', error && 'border-destructive')}
    >
      <button
        type="button"
        disabled={error}
        aria-label={`打开播放器：${title}`}
        onClick={openPlayer}
        className="flex w-full items-center gap-3 p-3 text-left"
      >
        <IconTile icon={Music} />
        <span className="min-w-0">
          <span className="block truncate">{title}</span>
          {facts && <span className="block truncate text-xs text-muted-foreground tabular-nums">{facts}</span>}
        </span>
      </button>
      <div className="overflow-hidden rounded-b-card border-t border-border">
        <AudioPlaybackRow
          isPlaying={isPlaying}
          progress={seekBar.shownFraction}
          timeText={duration > 0 ? time : ''}
          srText={time}
          playLabel="播放"
          pauseLabel="暂停"
          seekBar={seekBar}
          onToggle={() =>
            props.onToggleVoicePlayback?.(id, url, {
              pausedTime,
              isAudio: true,
              mediaInfo: { title, artist: audioFile?.artist, duration },
            })
          }
        />
      </div>
    </Surface>
  )
}
