import { useEffect } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { PlayerPill } from '@/media/audio/PlayerPill'
import { useWhiteNoiseEngine } from './engine/whiteNoiseEngine'
import { useWhiteNoise } from './useWhiteNoise'
import { useWhiteNoiseStore, WHITE_NOISE_ROUTE } from './useWhiteNoiseStore'

/** Pages that have their own playback controls. */
const PAGES = [WHITE_NOISE_ROUTE, '/mindfulness', '/focus']

/** A small floating player for pages without their own playback controls. */
export function FloatingWhiteNoisePlayer() {
  useWhiteNoiseEngine()
  // Reads the stored data of the user who has just signed in. On the login page the store had no data, or that of the
  // last user.
  useEffect(() => void useWhiteNoiseStore.persist.rehydrate(), [])
  const path = usePathname()
  const { sessionActive, isPlaying, text, togglePlay, stop } = useWhiteNoise()
  return (
    <PlayerPill
      isVisible={sessionActive && !PAGES.some((page) => path.startsWith(page))}
      label="打开白噪音"
      title="白噪音"
      text={text || '放松声景'}
      isPlaying={isPlaying}
      initialY={124}
      onOpen={() => appRouter.push(WHITE_NOISE_ROUTE)}
      onToggle={togglePlay}
      onStop={stop}
      testId="floating-white-noise"
    />
  )
}
