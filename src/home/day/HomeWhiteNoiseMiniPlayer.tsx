import { Pause, Play, X } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { useWhiteNoise } from '@/plugins/whiteNoise/useWhiteNoise'
import { WHITE_NOISE_ROUTE } from '@/plugins/whiteNoise/useWhiteNoiseStore'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

/** The mix that plays or waits. Nothing while none was started. */
export function HomeWhiteNoiseMiniPlayer() {
  const { sessionActive, isPlaying, text, togglePlay, stop } = useWhiteNoise()
  if (!sessionActive) return null
  const PlayIcon = isPlaying ? Pause : Play
  return (
    <Surface role="group" aria-label="白噪音" className="flex items-center gap-1 rounded-card p-card text-sm">
      <button
        type="button"
        onClick={() => appRouter.push(WHITE_NOISE_ROUTE)}
        className="grid min-w-0 grow gap-1 pr-2 text-left"
      >
        <span className="flex items-baseline gap-2">
          <span className="truncate font-semibold">白噪音</span>
          <span className={cn('shrink-0 text-xs', isPlaying ? 'text-primary' : 'text-muted-foreground')}>
            {isPlaying ? '播放中' : '已暂停'}
          </span>
        </span>
        <span className="truncate text-xs text-muted-foreground">{text && `${text} · `}后台播放 · 点击打开白噪音</span>
      </button>
      <HeaderIconButton
        ariaLabel={isPlaying ? '暂停播放' : '继续播放'}
        onClick={togglePlay}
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
