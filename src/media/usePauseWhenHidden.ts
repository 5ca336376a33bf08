import { useEffect, useEffectEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { isNativeApp } from '@/core/platform/platform'

/**
 * Pauses a player when the user leaves its page, or its tab within the page. Both stay mounted, so the player would
 * continue without a visible button to stop it. On a phone the player also pauses when the app goes to the background.
 * In a browser it continues in the background, because the user can mute the browser tab.
 */
export function usePauseWhenHidden(pause: () => void): void {
  const { pageActive, segmentActive, foreground } = usePageActivity()
  const isSeen = pageActive && segmentActive && (foreground || !isNativeApp())
  const rest = useEffectEvent(pause)
  useEffect(() => {
    if (!isSeen) rest()
  }, [isSeen])
}
