/*
 * Decides from the current path, the inline bars registered for it and the reading status whether
 * the floating bar is shown. The bar is then moved up by the offset that `useKeepClearOffset`
 * measures for it.
 */
import { useRef } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { PAGE_EDGE, useKeepClearOffset } from '@/ui/overlays/useKeepClearOffset'
import { useHasInlineReadAloudBar } from './inlineReadAloudBars'
import { ReadAloudBar } from './ReadAloudBar'
import { useReadAloudStore } from './useReadAloudStore'

/** Playback bar that floats above all pages without an inline bar. Hidden during a call, which pauses the reading. */
export function FloatingReadAloudBar() {
  const path = usePathname()
  const hasOwnBar = useHasInlineReadAloudBar(path)
  const isReading = useReadAloudStore(({ status }) => status !== 'idle')
  return isReading && !hasOwnBar && normalizeRoutePath(path) !== '/call' ? <FloatingBar /> : null
}

/**
 * Separate from the component above so that the offset hook runs only while the bar is shown. A
 * rise of 40 becomes `translateY(-40px)`, which is upwards.
 */
function FloatingBar() {
  const place = useRef<HTMLDivElement>(null)
  const rise = useKeepClearOffset(place, PAGE_EDGE)
  return (
    <div
      ref={place}
      style={{ transform: `translateY(${-rise}px)` }}
      className="fixed inset-x-4 bottom-[calc(var(--safe-area-bottom)+12px)] z-float mx-auto max-w-md in-data-mobile-tabbar:bottom-[calc(var(--mobile-tabbar-height)+12px)]"
    >
      <ReadAloudBar floating />
    </div>
  )
}
