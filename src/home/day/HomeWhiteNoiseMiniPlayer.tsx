import { appRouter } from '@/core/navigation/appRouter'
import { useWhiteNoise } from '@/plugins/whiteNoise/useWhiteNoise'
import { WHITE_NOISE_ROUTE } from '@/plugins/whiteNoise/useWhiteNoiseStore'
import { HomeMiniPlayer } from './HomeMiniPlayer'

/** Controls for white noise, playing or paused. Renders nothing if none was started. */
export function HomeWhiteNoiseMiniPlayer() {
  const { sessionActive, isPlaying, text, togglePlay, stop } = useWhiteNoise()
  if (!sessionActive) return null
  return (
    <HomeMiniPlayer
      label="白噪音"
      title="白噪音"
      text={`${text ? `${text} · ` : ''}后台播放 · 点击打开白噪音`}
      isPlaying={isPlaying}
      onOpen={() => appRouter.push(WHITE_NOISE_ROUTE)}
      onToggle={togglePlay}
      onStop={stop}
    />
  )
}
