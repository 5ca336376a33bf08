import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { usePauseWhenHidden } from '@/media/usePauseWhenHidden'
import { getVoicePlaybackControls, setVoicePlaybackControls } from './playingItem'
import { VoicePlayer, type PlayOptions, type VoicePlaybackPatch } from './VoicePlayer'

interface VoicePlaybackOptions {
  /** Called whenever the playback state of a message changes. */
  onUpdateMessage?: (messageId: string, patch: VoicePlaybackPatch) => void
}

/** Playback of the voice messages in one list: `<ChatMessageList {...useVoicePlayback().listProps} />`. */
export function useVoicePlayback({ onUpdateMessage }: VoicePlaybackOptions = {}) {
  const [player] = useState(() => new VoicePlayer())
  const [snapshot, setSnapshot] = useState(player.snapshot)
  const report = useEffectEvent((messageId: string, patch: VoicePlaybackPatch) => {
    setSnapshot(player.snapshot)
    onUpdateMessage?.(messageId, patch)
  })

  useEffect(() => {
    player.connect((messageId, patch) => report(messageId, patch))
    const leave = player.mount()
    const controls = {
      toggle: ({ messageId, url, title, artist, duration }: Parameters<typeof player.stop>[0]) =>
        player.toggle(messageId, url, {
          pausedTime: player.positionOf(messageId),
          isAudio: true,
          mediaInfo: { title, artist, duration },
        }),
      stop: (item: Parameters<typeof player.stop>[0]) => player.stop(item),
    }
    setVoicePlaybackControls(controls)
    const onHide = () => document.hidden && player.pauseVoices()
    document.addEventListener('visibilitychange', onHide)
    return () => {
      document.removeEventListener('visibilitychange', onHide)
      if (getVoicePlaybackControls() === controls) setVoicePlaybackControls(null)
      leave()
    }
  }, [player])

  // Pauses when the user opens another segment (tab) of the same page. The effect below doesn't notice this, because the
  // path stays the same.
  usePauseWhenHidden(player.pauseVoices)
  const path = usePathname()
  const seen = useRef(path)
  useEffect(() => {
    if (seen.current !== path) player.pauseAll()
    seen.current = path
  }, [player, path])

  const togglePlayback = (messageId: string, url: string | undefined, options?: PlayOptions) =>
    player.toggle(messageId, url, options)
  const seek = (messageId: string, seconds: number) => player.seek(messageId, seconds)
  return {
    togglePlayback,
    stopAll: () => player.stopAll(),
    seek,
    snapshot,
    listProps: {
      onToggleVoicePlayback: togglePlayback,
      onVoiceSeek: seek,
      onVoiceDeleted: (messageId: string) => player.forget(messageId),
      playingMessageId: snapshot.messageId,
      playbackProgress: snapshot.progress,
      playbackCurrentTime: snapshot.currentTime,
    },
  }
}
