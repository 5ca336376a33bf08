import { CircleAlert, Music } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { arrivedSongs } from '@/chat/engine/cards/arrivedSongs'
import { appRouter } from '@/core/navigation/appRouter'
import { formatDurationClock } from '@/core/text/dateTexts'
import { CardAudioBar } from '@/media/audio/CardAudioBar'
import { filePlayerAddress } from '@/media/audio/playerAddress'
import { useAudioPlayerStore, type AudioTrack } from '@/media/audio/useAudioPlayerStore'

interface Song {
  id: string
  url?: string | null
  filename?: string
  title?: string
  artist?: string
  duration?: number
  size?: number
  loops?: boolean
}

const RESTING = { isCurrent: false, isPlaying: false, loading: false, currentTime: 0, length: 0 }
const BLOCKED_AFTER_MS = 800

const trackOfSong = ({ id, url, filename, title, artist, duration, size, loops }: Song): AudioTrack => ({
  id,
  url: url ?? '',
  filename: filename ?? '',
  title: title || undefined,
  artist: artist || undefined,
  duration: duration && duration > 0 ? duration : undefined,
  size,
  loops,
})

/** A song that the assistant plays. It uses the app's audio player, so it continues when the user leaves the chat. */
export function MusicCard({ card, inChat }: ChatCardProps<Song>) {
  const song = card
  // Only the card of the current song follows the playback time. The others don't rerender.
  const { isCurrent, isPlaying, loading, currentTime, length } = useAudioPlayerStore(
    useShallow(({ current, isPlaying, loading, currentTime, duration }) =>
      current?.id === song.id ? { isCurrent: true, isPlaying, loading, currentTime, length: duration } : RESTING,
    ),
  )
  const duration = length || Math.max(0, song.duration ?? 0)
  const [isBlocked, setBlocked] = useAutoplay(song)

  const title = song.title || song.filename || '音乐'
  const toggle = () => {
    const { toggle: toggleCurrent, loadSource } = useAudioPlayerStore.getState()
    const track = trackOfSong(song)
    setBlocked(false)
    if (isCurrent) toggleCurrent()
    else loadSource(track, [track], 0, true)
  }
  const openPlayer = () => appRouter.push(filePlayerAddress(song.id))
  return (
    <MessageCardShell inChat={inChat}>
      <button
        type="button"
        aria-label={`打开播放器：${title}`}
        onClick={openPlayer}
        className="flex w-full items-center gap-3 text-left"
      >
        <span className="grid size-12 shrink-0 place-items-center rounded-inner bg-primary-soft text-primary">
          <Music size={22} aria-hidden />
        </span>
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-2">
            <span className="truncate font-semibold">{title}</span>
            <span className="shrink-0 rounded-full bg-fill px-2 text-2xs text-muted-foreground">
              {isPlaying ? '正在播放' : '音乐'}
            </span>
          </span>
          <span className="block truncate text-xs text-muted-foreground tabular-nums">
            {song.artist || '未知歌手'}
            {duration > 0 && ` · ${formatDurationClock(duration)}`}
          </span>
        </span>
      </button>
      {song.url ? (
        <CardAudioBar
          isPlaying={isPlaying}
          loading={loading}
          currentTime={currentTime}
          duration={duration}
          canSeek={isCurrent}
          className="mt-2.5"
          playLabel="播放音乐"
          pauseLabel="暂停播放"
          onToggle={toggle}
          onSeek={(seconds) => useAudioPlayerStore.getState().seek(seconds)}
        />
      ) : (
        <p className="mt-2.5 flex items-center gap-2 rounded-inner bg-fill px-3 py-2.5 text-xs text-muted-foreground">
          <CircleAlert size={14} aria-hidden />
          音频地址已失效，请稍后再试
        </p>
      )}
      {song.url && isBlocked && !isPlaying && (
        <p role="status" className="pt-2 text-xs text-muted-foreground">
          自动播放被拦截，点击播放继续
        </p>
      )}
    </MessageCardShell>
  )
}

/** Starts a song once, when it has just arrived with a reply. Reports whether the browser has blocked the autoplay. */
function useAutoplay(song: Song) {
  const [isBlocked, setBlocked] = useState(false)
  const begin = useEffectEvent((): boolean => {
    // Checks `arrivedSongs` and not `card.autoplay`: the server's copy of the card lacks that field, and may replace
    // the card before it is rendered. The id is deleted, so that a later render doesn't restart a song that the user
    // has stopped.
    if (!song.url || !arrivedSongs.delete(song.id)) return false
    const { current, isPlaying: isHeard, toggle: resume, loadSource } = useAudioPlayerStore.getState()
    const track = trackOfSong(song)
    if (current?.id !== song.id) loadSource(track, [track], 0, true)
    // The user has paused this song, and the assistant plays it again: it continues where it was paused.
    else if (!isHeard) resume()
    return true
  })
  const look = useEffectEvent(() => {
    const { current, isPlaying, currentTime } = useAudioPlayerStore.getState()
    setBlocked(current?.id === song.id && !isPlaying && currentTime < 1)
  })
  useEffect(() => {
    if (!begin()) return
    const timer = setTimeout(look, BLOCKED_AFTER_MS)
    return () => clearTimeout(timer)
  }, [song.id])
  return [isBlocked, setBlocked] as const
}
