import { Volume2, VolumeX } from 'lucide-react'
import { useRef, useState } from 'react'
import { cn } from '@/ui/cn'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { usePauseWhenHidden } from '../usePauseWhenHidden'
import { FullscreenVideoPlayer } from './FullscreenVideoPlayer'
import type { VideoPlayerHandle } from './useVideoPlayback'
import { INLINE_BUTTON, VideoPlayerCore } from './VideoPlayerCore'

interface InlineVideoPlayerProps {
  src: string
  poster?: string
  label?: string
  className?: string
  initiallyMuted?: boolean
  /** The video is in the private space: downloading needs a confirmation. */
  isPrivate?: boolean
  onError?: () => void
}

/** A video within a page. Full screen uses the browser's own mode, or the app's player where that isn't allowed. */
export const InlineVideoPlayer = (props: InlineVideoPlayerProps) => <Player key={props.src} {...props} />

function Player(props: InlineVideoPlayerProps) {
  const { src, poster, label = '视频', className, initiallyMuted = false, isPrivate, onError } = props
  const box = useRef<HTMLDivElement>(null)
  const core = useRef<VideoPlayerHandle>(null)
  const [isMuted, setMuted] = useState(initiallyMuted)
  const [hasFailed, setFailed] = useState(false)
  /** The position at which the app's full-screen player starts; undefined while it is closed. */
  const [startAt, setStartAt] = useState<number>()
  const reached = useRef(0)
  usePauseWhenHidden(() => core.current?.pause())

  const openOwnPlayer = () => {
    reached.current = core.current?.getCurrentTime() ?? 0
    core.current?.pause()
    setStartAt(reached.current)
  }
  const toggleFullscreen = () => {
    const element = box.current
    if (!element) return
    if (document.fullscreenElement === element) void document.exitFullscreen().catch(() => undefined)
    else if (document.fullscreenEnabled) element.requestFullscreen().catch(openOwnPlayer)
    else openOwnPlayer()
  }
  if (hasFailed)
    return (
      <p role="status" className={cn('text-sm text-muted-foreground', className)}>
        视频播放失败
      </p>
    )
  const Icon = isMuted ? VolumeX : Volume2
  const toggleMuted = () => setMuted(!isMuted)
  return (
    <div ref={box} {...{ [NO_PANEL_SWIPE_ATTR]: '' }} className={cn('overflow-hidden rounded-inner', className)}>
      <VideoPlayerCore
        ref={core}
        src={src}
        poster={poster}
        label={label}
        muted={isMuted}
        onError={() => {
          setFailed(true)
          onError?.()
        }}
        onRequestFullscreen={toggleFullscreen}
        extraActions={
          <button
            type="button"
            aria-label={isMuted ? '取消静音' : '静音'}
            onClick={toggleMuted}
            className={INLINE_BUTTON}
          >
            <Icon size={18} aria-hidden />
          </button>
        }
      />
      {startAt !== undefined && (
        <FullscreenVideoPlayer
          src={src}
          poster={poster}
          filename={label}
          startAt={startAt}
          muted={isMuted}
          onToggleMuted={toggleMuted}
          privacy
          privacyDisabled={isPrivate}
          onPositionChange={(seconds) => {
            reached.current = seconds
          }}
          onClose={() => {
            setStartAt(undefined)
            core.current?.seekTo(reached.current, false)
          }}
        />
      )}
    </div>
  )
}
