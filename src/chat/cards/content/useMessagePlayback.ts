import { useState } from 'react'
import { useAudioSeekBar } from '@/media/audio/useAudioSeekBar'
import type { MessageContentProps } from './MessageContent'

interface MessagePlayback extends Pick<
  MessageContentProps,
  'playingMessageId' | 'playbackCurrentTime' | 'onVoiceSeek'
> {
  message: { id: string }
}

/** A sound that stops this close to its end counts as finished, because the player may not report the last second. */
const END_SECONDS = 1.25

/** The playback position of a message's sound, and its seek bar. */
export function useMessagePlayback(props: MessagePlayback, duration: number) {
  const { message, playingMessageId, playbackCurrentTime, onVoiceSeek } = props
  const isPlaying = playingMessageId === message.id
  /** The last known position. The player reports it only while the sound is playing. */
  const [leftAt, setLeftAt] = useState(0)
  const heard = isPlaying ? playbackCurrentTime : undefined
  if (heard !== undefined && heard !== leftAt) setLeftAt(heard)
  const isOver = !isPlaying && duration > 0 && duration - leftAt < END_SECONDS
  /** A sound that was played to its end starts from the beginning. */
  const pausedTime = isOver ? 0 : leftAt

  const seekBar = useAudioSeekBar({
    enabled: duration > 0,
    duration,
    fraction: duration > 0 ? Math.min(1, pausedTime / duration) : 0,
    stepSeconds: 5,
    onSeek: (fraction) => {
      setLeftAt(fraction * duration)
      onVoiceSeek?.(message.id, fraction * duration)
    },
  })
  return { isPlaying, pausedTime, seekBar }
}
