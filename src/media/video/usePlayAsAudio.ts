/*
 * Hands a playing video over to the audio player. The server first extracts the sound while the
 * video plays on; only then is the video paused, the track loaded, the video closed and the audio
 * page opened. An error before the pause therefore leaves the video untouched.
 */
import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import { filePlayerAddress } from '@/media/audio/playerAddress'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { extractAudio } from './videoActions'

interface PlayAsAudioOptions {
  fileId?: string
  currentSec: number
  pause: () => void
  onClose: () => void
}

/**
 * Continues a video in the audio player, so that the user can listen while the phone is locked. After a failure the
 * video keeps playing.
 */
export function usePlayAsAudio({ fileId, currentSec, pause, onClose }: PlayAsAudioOptions) {
  const [isSwitching, setSwitching] = useState(false)
  // A ref, because it is read after an await, where a state value would still be the one from the
  // render of the tap.
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [fileId])

  const playAsAudio = async () => {
    if (!fileId || isSwitching) return
    const player = useAudioPlayerStore.getState()
    // Has to come before the first await. Browsers tie permission to play sound to the user's tap,
    // and that may have lapsed once the extraction is done.
    player.unlock()
    setSwitching(true)
    try {
      const { id, url, filename = '音频', title, artist, duration } = await extractAudio(fileId)
      // The user has left the video in the meantime, so no audio starts and no page opens.
      if (!isOpen.current) return
      pause()
      const track = { id, url, filename, title, artist, duration }
      player.loadSource({ ...track, startAt: currentSec }, [track], 0, true)
      onClose()
      appRouter.push(filePlayerAddress(id, { autoPlay: true }))
    } catch (failure) {
      appLogger.error('[FullscreenVideoPlayer] 切换音频播放失败', { fileId, error: failureText(failure) })
      toast.error(messageOf(failure, '音频提取失败，请稍后重试'))
    } finally {
      setSwitching(false)
    }
  }
  return { isSwitching, playAsAudio: () => void playAsAudio() }
}
