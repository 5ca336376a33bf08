import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { giveCountdownTo, startCountdownClock } from '@/focus/CountdownStore'
import { FloatingFocusPill } from '@/focus/FloatingFocusPill'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { FloatingAudioPlayer } from './FloatingAudioPlayer'

startCountdownClock()

/** What floats over the pages belongs to the user who started it. */
export function FloatingHosts() {
  const userId = useAuth().user?.id
  useEffect(() => {
    if (!userId) return undefined
    giveCountdownTo(userId)
    return () => {
      const { stop, setPlayerRoute } = useAudioPlayerStore.getState()
      stop()
      setPlayerRoute(null)
    }
  }, [userId])
  return userId ? (
    <>
      <FloatingFocusPill />
      <FloatingAudioPlayer />
    </>
  ) : null
}
