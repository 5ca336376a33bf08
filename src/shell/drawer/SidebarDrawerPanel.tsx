import { useEffect, useLayoutEffect, type ReactNode, type RefObject } from 'react'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { useFocusTrap } from '@/ui/overlays/useFocusTrap'

interface SidebarDrawerPanelProps {
  open: boolean
  onClose: () => void
  panelRef: RefObject<HTMLDivElement | null>
  maskRef: RefObject<HTMLDivElement | null>
  children: ReactNode
}

/** The drawer itself: a panel at the left edge and the shade over the page behind. */
export function SidebarDrawerPanel({ open, onClose, panelRef, maskRef, children }: SidebarDrawerPanelProps) {
  return (
    <>
      <div
        ref={maskRef}
        data-slot="drawer-mask"
        aria-hidden
        onClick={onClose}
        className={cn(
          'fixed inset-0 z-dock bg-scrim tablet:hidden',
          open
            ? 'transition-opacity duration-sheet-in'
            : 'invisible opacity-0 transition-[opacity,visibility] duration-sheet-out',
        )}
      />
      <Surface
        ref={panelRef}
        variant="overlay"
        data-slot="drawer"
        data-state={open ? 'open' : 'closed'}
        role="dialog"
        aria-modal="true"
        aria-label="菜单"
        tabIndex={-1}
        // Not before: a page out of reach forgets which button had the focus.
        onFocus={() => setPageInert(open)}
        className={cn(
          'fixed top-(--offline-strip-height,0px) bottom-0 left-0 z-sheet w-(--drawer-w) max-w-[calc(100vw-1.25rem)] border-y-0 border-l-0 outline-none tablet:hidden',
          // Hidden only after it has left, and shown at once, or it could not take the focus. What waits in it for a first
          // opening would move in each frame of the page, unseen.
          open
            ? 'transform-[translateX(0)] transition-transform duration-sheet-in ease-out'
            : 'invisible transform-[translateX(-100%)] transition-[transform,visibility] duration-sheet-out ease-out [&_.animate-breathe]:[animation-play-state:paused]',
        )}
      >
        {children}
        {/* For screen readers without an Escape key; the mask is not theirs. */}
        <button type="button" tabIndex={-1} className="sr-only" onClick={onClose}>
          关闭菜单
        </button>
      </Surface>
      {open && <FocusKeeper panelRef={panelRef} onEscape={onClose} />}
    </>
  )
}

/** While the drawer is open it has the keyboard, and gives it back where it was. */
function FocusKeeper({ panelRef, onEscape }: { panelRef: SidebarDrawerPanelProps['panelRef']; onEscape: () => void }) {
  const trapFocus = useFocusTrap(onEscape)
  useEffect(() => {
    trapFocus(panelRef.current)
  }, [trapFocus, panelRef])
  // Layout effects end first: only a page in reach can take the focus back.
  useLayoutEffect(() => () => setPageInert(false), [])
  return null
}

const setPageInert = (isInert: boolean): void => {
  document.querySelector('.app-root')?.toggleAttribute('inert', isInert)
}
