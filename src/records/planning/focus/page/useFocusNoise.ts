import { useEffect, useRef } from 'react'
import { accompany } from '@/plugins/whiteNoise/accompany'
import { useWhiteNoiseStore } from '@/plugins/whiteNoise/useWhiteNoiseStore'
import type { CountdownState } from '../countdownRules'
import { useCountdown } from '../CountdownStore'

export const isUnderWay = ({ phase }: Pick<CountdownState, 'phase'>): boolean =>
  phase !== 'idle' && phase !== 'completed'

/** The quiet sound comes and goes with the countdown, as long as its page is open. */
export function useFocusNoise(): void {
  const phase = useCountdown((state) => state.phase)
  const before = useRef(phase)
  /** A sound that plays without a countdown is not the countdown's to end. */
  const hasRun = useRef(false)
  useEffect(() => {
    const hasChanged = before.current !== phase
    before.current = phase
    if (isUnderWay({ phase })) {
      hasRun.current = true
      if (hasChanged) accompany()
    } else if (hasRun.current) {
      hasRun.current = false
      useWhiteNoiseStore.getState().pause()
    }
  }, [phase])
}
