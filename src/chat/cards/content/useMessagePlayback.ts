import { useState } from 'react'
import { useAudioSeekBar } from '@/media/audio/useAudioSeekBar'
import type { MessageContentProps } from './MessageContent'

interface MessagePlayback extends Pick<
  MessageContentProps,
  'playingMessageId' | 'playbackCurrentTime' | 'onVoiceSeek'
> {
  message: { id: string }
}

/** The last second that is told of a sound lies up to this much before its end. */
const END_SECONDS = 1.25

/** How far the sound of one message has been heard, and a bar to move in it. */
export function useMessagePlayback(props: MessagePlayback, duration: number) {
  const { message, playingMessageId, playbackCurrentTime, onVoiceSeek } = props
  const isPlaying = playingMessageId === message.id
  /** Where it was left; the player tells of it only while it plays. */
  const [leftAt, setLeftAt] = useState(0)
  const heard = isPlaying ? playbackCurrentTime : undefined
  if (heard !== undefined && heard !== leftAt) setLeftAt(heard)
  const isOver = !isPlaying && duration > 0 && duration - leftAt < END_SECONDS
  /** What was heard to its end begins anew. */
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
