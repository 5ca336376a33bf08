import { useSyncExternalStore } from 'react'
import { LAYOUT_BREAKPOINTS } from '@/core/platform/layoutMode'
import { isDesktopWeb } from '@/core/platform/platform'
import { watchMediaQuery } from '../layout/watchMediaQuery'

export type SheetPresentation = 'bottom' | 'drawer'

/** CSS classes of a sheet at the right edge and of its backdrop. */
export const PC_SHEET_DRAWER_CLASS = 'pc-sheet-drawer'
export const PC_SHEET_MASK_CLASS = 'pc-sheet-mask'

/** Whether sheets come from below or, in a wide desktop window, from the side. */
export const useSheetPresentation = (): SheetPresentation =>
  useSyncExternalStore(watchWidth, readPresentation, () => 'bottom')

const readPresentation = (): SheetPresentation =>
  isDesktopWeb() && window.innerWidth >= LAYOUT_BREAKPOINTS.tablet ? 'drawer' : 'bottom'

function watchWidth(onChange: () => void): () => void {
  const leaveQuery = watchMediaQuery(`(min-width: ${LAYOUT_BREAKPOINTS.tablet}px)`, onChange)
  window.addEventListener('resize', onChange)
  return () => {
    leaveQuery()
    window.removeEventListener('resize', onChange)
  }
}
