import { useEffect, useRef } from 'react'
import { startWhiteNoiseIfEnabled } from '@/plugins/whiteNoise/startWhiteNoiseIfEnabled'
import { useWhiteNoiseStore } from '@/plugins/whiteNoise/useWhiteNoiseStore'
import type { CountdownState } from '../countdownRules'
import { useCountdown } from '../CountdownStore'

export const isCountdownActive = ({ phase }: Pick<CountdownState, 'phase'>): boolean =>
  phase !== 'idle' && phase !== 'completed'

/** While the focus page is open, white noise starts and ends with the countdown, if the user has switched it on. */
export function useFocusNoise(): void {
  const phase = useCountdown((state) => state.phase)
  const before = useRef(phase)
  /**
   * Whether a countdown has run on this page. If not, white noise that is playing was started by the user, and isn't
   * paused.
   */
  const hasRun = useRef(false)
  useEffect(() => {
    const hasChanged = before.current !== phase
    before.current = phase
    if (isCountdownActive({ phase })) {
      hasRun.current = true
      if (hasChanged) startWhiteNoiseIfEnabled()
    } else if (hasRun.current) {
      hasRun.current = false
      useWhiteNoiseStore.getState().pause()
    }
  }, [phase])
}
