import { usePathname } from 'wouter/use-browser-location'
import { useHasInlineReadAloudBar } from './inlineReadAloudBars'
import { ReadAloudBar } from './ReadAloudBar'

/** Follows the user over the pages that have no playback bar of their own. */
export function FloatingReadAloudBar() {
  const hasOwnBar = useHasInlineReadAloudBar(usePathname())
  return hasOwnBar ? null : (
    <ReadAloudBar
      floating
      className="fixed inset-x-4 bottom-[calc(var(--safe-area-bottom)+12px)] z-float mx-auto max-w-md in-data-mobile-tabbar:bottom-[calc(var(--mobile-tabbar-height)+12px)]"
    />
  )
}
