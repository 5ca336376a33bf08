import { useEffect, useEffectEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { isNativeApp } from '@/core/platform/platform'

/**
 * Pages and segments stay mounted when one leaves them: a player in them would be heard on, without a button to stop it.
 * In a browser a window in the background can be silenced by its tab; a phone has nothing of the kind.
 */
export function usePauseUnseen(pause: () => void): void {
  const { pageActive, segmentActive, foreground } = usePageActivity()
  const isSeen = pageActive && segmentActive && (foreground || !isNativeApp())
  const rest = useEffectEvent(pause)
  useEffect(() => {
    if (!isSeen) rest()
  }, [isSeen])
}
