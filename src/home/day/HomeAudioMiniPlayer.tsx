import { Pause, Play, X } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { formatDurationClock } from '@/core/text/dateTexts'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ProgressBar } from '@/ui/page/ProgressBar'

/** What the app's player holds, playing or not. Nothing while it holds none. */
export function HomeAudioMiniPlayer() {
  const current = useAudioPlayerStore((store) => store.current)
  const isPlaying = useAudioPlayerStore((store) => store.isPlaying)
  if (!current) return null
  const { id, title, filename, artist } = current
  const { playerRoute, toggle, stop } = useAudioPlayerStore.getState()
  const PlayIcon = isPlaying ? Pause : Play
  return (
    <Surface
      data-private={current.resolveUrl && ''}
      role="group"
      aria-label="后台播放"
      className="flex items-center gap-1 rounded-card p-card text-sm"
    >
      <button
        type="button"
        onClick={() => appRouter.push(playerRoute ?? `/audio-player?id=${encodeURIComponent(id)}`)}
        className="grid min-w-0 grow gap-1 pr-2 text-left"
      >
        <span className="flex items-baseline gap-2">
          <span className="truncate font-semibold">{title || filename || '音频'}</span>
          <span className={cn('shrink-0 text-xs', isPlaying ? 'text-primary' : 'text-muted-foreground')}>
            {isPlaying ? '播放中' : '已暂停'}
          </span>
          <PlayedTime />
        </span>
        <PlayedShare />
        <span className="truncate text-xs text-muted-foreground">
          {artist && `${artist} · `}后台播放 · 点击打开播放器
        </span>
      </button>
      <HeaderIconButton
        ariaLabel={isPlaying ? '暂停播放' : '继续播放'}
        onClick={toggle}
        className="rounded-full bg-fill"
      >
        <PlayIcon />
      </HeaderIconButton>
      <HeaderIconButton ariaLabel="停止播放" onClick={stop} className="text-muted-foreground">
        <X />
      </HeaderIconButton>
    </Surface>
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
