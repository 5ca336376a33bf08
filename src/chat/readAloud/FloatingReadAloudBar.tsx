import { useEffect, useRef } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { useAuth } from '@/auth/useAuth'
import { useHasInlineReadAloudBar } from './inlineReadAloudBars'
import { readAloud } from './readAloud'
import { ReadAloudBar } from './ReadAloudBar'

/** Follows the user over the pages that have no playback bar of their own. */
export function FloatingReadAloudBar() {
  useSilenceForOthers()
  const hasOwnBar = useHasInlineReadAloudBar(usePathname())
  return hasOwnBar ? null : (
    <ReadAloudBar
      floating
      className="fixed inset-x-4 bottom-[calc(var(--safe-area-bottom)+12px)] z-float mx-auto max-w-md in-data-mobile-tabbar:bottom-[calc(var(--mobile-tabbar-height)+12px)]"
    />
  )
}

/** Nobody hears what the last user had read to them. */
function useSilenceForOthers(): void {
  const userId = useAuth().user?.id
  const listener = useRef(userId)
  useEffect(() => {
    if (listener.current !== userId) readAloud.stop()
    listener.current = userId
  }, [userId])
}
