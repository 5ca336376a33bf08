import { Pause, Play, X } from 'lucide-react'
import { usePathname } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { FloatingPill } from '@/ui/overlays/FloatingPill'
import { useWhiteNoiseEngine } from './engine/whiteNoiseEngine'
import { useWhiteNoise } from './useWhiteNoise'
import { WHITE_NOISE_ROUTE } from './useWhiteNoiseStore'

/** Pages with controls of their own. */
const PAGES = [WHITE_NOISE_ROUTE, '/mindfulness', '/focus']

/** The mix wherever the user goes. */
export function FloatingWhiteNoisePlayer() {
  useWhiteNoiseEngine()
  const path = usePathname()
  const { sessionActive, isPlaying, text, togglePlay, stop } = useWhiteNoise()
  const PlayIcon = isPlaying ? Pause : Play
  return (
    <FloatingPill
      isVisible={sessionActive && !PAGES.some((page) => path.startsWith(page))}
      measureKey={text}
      label="打开白噪音"
      onOpen={() => appRouter.push(WHITE_NOISE_ROUTE)}
      className="max-w-64 p-1.5"
    >
      <button
        type="button"
        aria-label={isPlaying ? '暂停' : '播放'}
        onClick={togglePlay}
        className={cn(
          TOUCH_AREA,
          'flex size-8 shrink-0 items-center justify-center rounded-full bg-primary text-primary-foreground',
        )}
      >
        <PlayIcon size={16} aria-hidden />
      </button>
      <span data-testid="floating-white-noise" className="min-w-0 text-sm leading-tight">
        <span className="block truncate">白噪音</span>
        <span className="block truncate text-xs text-muted-foreground">{text || '放松声景'}</span>
      </span>
      <button
        type="button"
        aria-label="关闭播放"
        onClick={stop}
        className={cn(
          TOUCH_AREA,
          'flex size-7 shrink-0 items-center justify-center rounded-full text-muted-foreground',
        )}
      >
        <X size={16} aria-hidden />
      </button>
    </FloatingPill>
  )
}
