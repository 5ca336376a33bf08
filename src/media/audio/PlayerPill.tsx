import { Pause, Play, X } from 'lucide-react'
import { usePathname } from 'wouter/use-browser-location'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { FloatingPill } from '@/ui/overlays/FloatingPill'

interface PlayerPillProps {
  isVisible: boolean
  /** The accessible name of the button that covers the pill. */
  label: string
  title?: string
  text?: string
  isPlaying?: boolean
  initialY?: number
  onOpen: () => void
  onToggle?: () => void
  onStop?: () => void
  testId?: string
}

/** The small floating player on every page. It is hidden during a call, which pauses the sound. */
export function PlayerPill(props: PlayerPillProps) {
  const { isVisible, label, title, text, isPlaying, initialY, onOpen, onToggle, onStop, testId } = props
  const isCalling = usePathname() === '/call'
  const PlayIcon = isPlaying ? Pause : Play
  return (
    <FloatingPill
      isVisible={isVisible && !isCalling}
      measureKey={`${title} ${text}`}
      label={label}
      initialY={initialY}
      onOpen={onOpen}
      className="max-w-64 p-1.5"
    >
      <button
        type="button"
        aria-label={isPlaying ? '暂停' : '播放'}
        onClick={onToggle}
        className={cn(
          TOUCH_AREA,
          'flex size-8 shrink-0 items-center justify-center rounded-full bg-primary text-primary-foreground',
        )}
      >
        <PlayIcon size={16} aria-hidden />
      </button>
      <span data-testid={testId} className="min-w-0 text-sm leading-tight">
        <span className="block truncate">{title}</span>
        {text && <span className="block truncate text-xs text-muted-foreground">{text}</span>}
      </span>
      <button
        type="button"
        aria-label="关闭播放"
        onClick={onStop}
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
