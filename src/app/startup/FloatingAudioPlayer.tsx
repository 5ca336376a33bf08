import { usePathname } from 'wouter/use-browser-location'
import { getVoicePlaybackControls, usePlayingItemStore } from '@/chat/engine/playback/playingItem'
import { appRouter } from '@/core/navigation/appRouter'
import { playerAddress, trackAddress } from '@/media/audio/playerAddress'
import { PlayerPill } from '@/media/audio/PlayerPill'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { useOpenFile } from '@/media/private/useOpenFile'

/** The track in the app's audio player. */
function useTrack() {
  const { current, isPlaying, playerRoute, floatingSuppressed, toggle, stop } = useAudioPlayerStore()
  useOpenFile(current?.id, { isPrivate: !!current?.resolveUrl })
  if (!current) return null
  return {
    isWanted: isPlaying || !floatingSuppressed,
    isPlaying,
    title: current.title || current.filename || '音频',
    artist: current.artist,
    route: playerRoute ?? trackAddress(current),
    toggle,
    stop,
  }
}

/** The audio that is playing within a chat. */
function useChatAudio() {
  const { item, isPlaying, clear } = usePlayingItemStore()
  if (!item) return null
  const route = playerAddress(item.messageId)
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
  // The home page shows the player's track itself, so the floating player is hidden there.
  const isShown = isWanted && !path.startsWith('/audio-player') && (path !== '/' || !track)
  return (
    <PlayerPill
      isVisible={isShown}
      label="打开播放页"
      title={playing?.title}
      text={playing?.artist}
      isPlaying={playing?.isPlaying}
      onOpen={() => playing && appRouter.push(playing.route)}
      onToggle={playing?.toggle}
      onStop={playing?.stop}
    />
  )
}
