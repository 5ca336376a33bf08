import { Pause, Play, X } from 'lucide-react'
import { usePathname } from 'wouter/use-browser-location'
import { getVoicePlaybackControls, usePlayingItemStore } from '@/chat/engine/playback/playingItem'
import { appRouter } from '@/core/navigation/appRouter'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { FloatingPill } from '@/ui/overlays/FloatingPill'

const playerPage = (id: string): string => `/audio-player?id=${encodeURIComponent(id)}`

/** What plays in the app's player. */
function useTrack() {
  const { current, isPlaying, playerRoute, floatingSuppressed, toggle, stop } = useAudioPlayerStore()
  if (!current) return null
  return {
    isWanted: isPlaying || !floatingSuppressed,
    isPlaying,
    title: current.title || current.filename || '音频',
    artist: current.artist,
    route: playerRoute ?? playerPage(current.id),
    toggle,
    stop,
  }
}

/** What plays within a chat. */
function useChatAudio() {
  const { item, isPlaying, clear } = usePlayingItemStore()
  if (!item) return null
  const route = playerPage(item.messageId)
  return {
    isWanted: true,
    isPlaying,
    title: item.title || '音频',
    artist: item.artist,
    route,
    toggle: () => {
      const controls = getVoicePlaybackControls()
      if (controls) controls.toggle(item)
      else appRouter.push(route)
    },
    stop: () => {
      const controls = getVoicePlaybackControls()
      if (controls) controls.stop(item)
      else clear()
    },
  }
}

export function FloatingAudioPlayer() {
  const path = usePathname()
  const track = useTrack()
  const chatAudio = useChatAudio()
  const playing = track ?? chatAudio
  const isWanted = track?.isWanted || chatAudio !== null
  // The home page shows the player's track itself.
  const isShown = isWanted && !path.startsWith('/audio-player') && (path !== '/' || !track)
  const PlayIcon = playing?.isPlaying ? Pause : Play
  return (
    <FloatingPill
      isVisible={isShown}
      measureKey={playing?.title}
      label="打开播放页"
      onOpen={() => playing && appRouter.push(playing.route)}
      className="max-w-64 p-1.5"
    >
      <button
        type="button"
        aria-label={playing?.isPlaying ? '暂停' : '播放'}
        onClick={playing?.toggle}
        className={cn(
          TOUCH_AREA,
          'flex size-8 shrink-0 items-center justify-center rounded-full bg-primary text-primary-foreground',
        )}
      >
        <PlayIcon size={16} aria-hidden />
      </button>
      <span className="min-w-0 text-sm leading-tight">
        <span className="block truncate">{playing?.title}</span>
        {playing?.artist && <span className="block truncate text-xs text-muted-foreground">{playing.artist}</span>}
      </span>
      <button
        type="button"
        aria-label="关闭播放"
        onClick={playing?.stop}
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
