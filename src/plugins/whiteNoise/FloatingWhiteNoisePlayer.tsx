import { usePathname } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { PlayerPill } from '@/media/audio/PlayerPill'
import { useWhiteNoiseEngine } from './engine/whiteNoiseEngine'
import { useWhiteNoise } from './useWhiteNoise'
import { WHITE_NOISE_ROUTE } from './useWhiteNoiseStore'

/** Pages with controls of their own. */
const PAGES = [WHITE_NOISE_ROUTE, '/mindfulness', '/focus']

/** The mix wherever the user goes. */
export function FloatingWhiteNoisePlayer() {
  useWhiteNoiseEngine()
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
