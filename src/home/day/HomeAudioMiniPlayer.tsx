import { appRouter } from '@/core/navigation/appRouter'
import { formatDurationClock } from '@/core/text/dateTexts'
import { trackAddress } from '@/media/audio/playerAddress'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { HomeMiniPlayer } from './HomeMiniPlayer'

/** Controls for the sound in the app's audio player, playing or paused. Renders nothing if there is none. */
export function HomeAudioMiniPlayer() {
  const current = useAudioPlayerStore((store) => store.current)
  const isPlaying = useAudioPlayerStore((store) => store.isPlaying)
  if (!current) return null
  const { title, filename, artist } = current
  const { playerRoute, toggle, stop } = useAudioPlayerStore.getState()
  return (
    <HomeMiniPlayer
      label="后台播放"
      title={title || filename || '音频'}
      text={`${artist ? `${artist} · ` : ''}后台播放 · 点击打开播放器`}
      isPlaying={isPlaying}
      isPrivate={!!current.resolveUrl}
      time={<PlayedTime />}
      progress={<PlayedShare />}
      onOpen={() => appRouter.push(playerRoute ?? trackAddress(current))}
      onToggle={toggle}
      onStop={stop}
    />
  )
}

const usePlayedSeconds = () => useAudioPlayerStore(({ currentTime }) => Math.floor(currentTime))

function PlayedTime() {
  const time = usePlayedSeconds()
  const duration = useAudioPlayerStore((store) => store.duration)
  return (
    <span className="ml-auto shrink-0 text-xs text-muted-foreground tabular-nums">
      {formatDurationClock(time)}
      {duration > 0 && ` / ${formatDurationClock(duration)}`}
    </span>
  )
}

function PlayedShare() {
  const time = usePlayedSeconds()
  const duration = useAudioPlayerStore((store) => store.duration)
  return <ProgressBar value={duration > 0 ? (time / duration) * 100 : 0} ariaLabel="播放进度" className="h-1" />
}
