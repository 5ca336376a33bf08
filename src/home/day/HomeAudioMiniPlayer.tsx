import { Music, Pause, Play, X } from 'lucide-react'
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
    <Surface className="flex items-center gap-1 rounded-card p-3">
      <button
        type="button"
        onClick={() => appRouter.push(playerRoute ?? `/audio-player?id=${encodeURIComponent(id)}`)}
        className="mr-1 flex min-w-0 grow items-center gap-3 text-left text-sm"
      >
        <span
          className={cn(
            'grid size-9 shrink-0 place-items-center rounded-full',
            isPlaying ? 'bg-primary-soft text-primary' : 'bg-fill text-muted-foreground',
          )}
        >
          <Music size={18} aria-hidden />
        </span>
        <span className="min-w-0 grow">
          <span className="flex items-baseline gap-2">
            <span className="truncate">{title || filename || '音频'}</span>
            <span className="shrink-0 text-xs text-muted-foreground">{isPlaying ? '播放中' : '已暂停'}</span>
          </span>
          <PlayedTime />
          <span className="block truncate text-xs text-muted-foreground">
            {artist && `${artist} · `}后台播放 · 点击打开播放器
          </span>
        </span>
      </button>
      <HeaderIconButton ariaLabel={isPlaying ? '暂停播放' : '继续播放'} onClick={toggle}>
        <PlayIcon />
      </HeaderIconButton>
      <HeaderIconButton ariaLabel="停止播放" onClick={stop} className="text-muted-foreground">
        <X />
      </HeaderIconButton>
    </Surface>
  )
}

function PlayedTime() {
  const time = useAudioPlayerStore(({ currentTime }) => Math.floor(currentTime))
  const duration = useAudioPlayerStore((store) => store.duration)
  return (
    <span className="my-1 flex items-center gap-2 text-xs text-muted-foreground tabular-nums">
      <ProgressBar value={duration > 0 ? (time / duration) * 100 : 0} ariaLabel="播放进度" className="h-1 grow" />
      {formatDurationClock(time)}
      {duration > 0 && ` / ${formatDurationClock(duration)}`}
    </span>
  )
}
