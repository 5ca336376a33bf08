import { useState } from 'react'
import { useAudioSeekBar } from '@/media/audio/useAudioSeekBar'
import type { MessageContentProps } from './MessageContent'

interface MessagePlayback extends Pick<
  MessageContentProps,
  'playingMessageId' | 'playbackCurrentTime' | 'onVoiceSeek'
> {
  message: { id: string }
}

/** How far the sound of one message has been heard, and a bar to move in it. */
export function useMessagePlayback(props: MessagePlayback, duration: number) {
  const { message, playingMessageId, playbackCurrentTime, onVoiceSeek } = props
  const isPlaying = playingMessageId === message.id
  /** Where it was left; the player tells of it only while it plays. */
  const [pausedTime, setPausedTime] = useState(0)
  const heard = isPlaying ? playbackCurrentTime : undefined
  if (heard !== undefined && heard !== pausedTime) setPausedTime(heard)

  const seekBar = useAudioSeekBar({
    enabled: duration > 0,
    duration,
    fraction: duration > 0 ? Math.min(1, pausedTime / duration) : 0,
    stepSeconds: 5,
    onSeek: (fraction) => {
      setPausedTime(fraction * duration)
      onVoiceSeek?.(message.id, fraction * duration)
    },
  })
  return { isPlaying, pausedTime, seekBar }
}
