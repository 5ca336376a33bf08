import { Pause, Play, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

interface HomeMiniPlayerProps {
  label: string
  title: string
  text: string
  isPlaying: boolean
  /** If the sound is private, its card isn't saved in the copy of the home page that the next start shows first. */
  isPrivate?: boolean
  time?: ReactNode
  progress?: ReactNode
  onOpen: () => void
  onToggle: () => void
  onStop: () => void
}

export function HomeMiniPlayer(props: HomeMiniPlayerProps) {
  const { label, title, text, isPlaying, isPrivate, time, progress, onOpen, onToggle, onStop } = props
  const PlayIcon = isPlaying ? Pause : Play
  return (
    <Surface
      data-private={isPrivate ? '' : undefined}
      role="group"
      aria-label={label}
      className="flex items-center gap-1 rounded-card p-3 text-sm"
    >
      <button type="button" onClick={onOpen} className="grid min-w-0 grow gap-1 pr-2 text-left">
        <span className="flex items-baseline gap-2">
          <span className="truncate font-semibold">{title}</span>
          <span className={cn('shrink-0 text-xs', isPlaying ? 'text-primary' : 'text-muted-foreground')}>
            {isPlaying ? '播放中' : '已暂停'}
          </span>
          {time}
        </span>
        {progress}
        <span className="truncate text-xs text-muted-foreground">{text}</span>
      </button>
      <HeaderIconButton
        ariaLabel={isPlaying ? '暂停播放' : '继续播放'}
        onClick={onToggle}
        className="rounded-full bg-fill"
      >
        <PlayIcon />
      </HeaderIconButton>
      <HeaderIconButton ariaLabel="停止播放" onClick={onStop} className="text-muted-foreground">
        <X />
      </HeaderIconButton>
    </Surface>
  )
}
