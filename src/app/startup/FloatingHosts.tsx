import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { usePlayingItemStore } from '@/chat/engine/playback/playingItem'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { FloatingWhiteNoisePlayer } from '@/plugins/whiteNoise/FloatingWhiteNoisePlayer'
import { useWhiteNoiseStore } from '@/plugins/whiteNoise/useWhiteNoiseStore'
import { startCountdownClock } from '@/records/planning/focus/countdownClock'
import { dropCountdownOfOtherUser } from '@/records/planning/focus/CountdownStore'
import { FloatingFocusPill } from '@/records/planning/focus/FloatingFocusPill'
import { FloatingAudioPlayer } from './FloatingAudioPlayer'

startCountdownClock()

/** The floating timer and players. They belong to the user who started them, so the players stop at a sign-out. */
export function FloatingHosts() {
  const userId = useAuth().user?.id
  useEffect(() => {
    if (!userId) return undefined
    dropCountdownOfOtherUser(userId)
    return () => {
      const { stop, setPlayerRoute } = useAudioPlayerStore.getState()
      stop()
      setPlayerRoute(null)
      usePlayingItemStore.getState().clear()
      useWhiteNoiseStore.getState().stop()
    }
  }, [userId])
  return userId ? (
    <>
      <FloatingFocusPill />
      <FloatingAudioPlayer />
      <FloatingWhiteNoisePlayer />
    </>
  ) : null
}
