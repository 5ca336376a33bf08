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

/** The drawer's panel at the left edge, and the mask above the page. */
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
        // Makes the page inert only after the focus has moved into the drawer. Otherwise the menu button would lose the
        // focus before `useFocusTrap` remembers it, and couldn't get the focus back when the drawer closes.
        onFocus={() => setPageInert(open)}
        className={cn(
          'fixed top-(--offline-strip-height,0px) bottom-0 left-0 z-sheet w-(--drawer-w) max-w-[calc(100vw-1.25rem)] border-y-0 border-l-0 outline-none tablet:hidden',
          // An opening panel becomes visible at once, because a hidden panel can't take the focus. A closing panel is
          // hidden after the animation. Skeletons in the closed drawer are paused, because their animation would slow
          // down the page.
          open
            ? 'transform-[translateX(0)] transition-transform duration-sheet-in ease-out'
            : 'invisible transform-[translateX(-100%)] transition-[transform,visibility] duration-sheet-out ease-out [&_.animate-breathe]:[animation-play-state:paused]',
        )}
      >
        {children}
        {/* Users of screen readers can't press the mask to close the drawer, and a phone has no Escape key. */}
        <button type="button" tabIndex={-1} className="sr-only" onClick={onClose}>
          关闭菜单
        </button>
      </Surface>
      {open && <FocusTrap panelRef={panelRef} onEscape={onClose} />}
    </>
  )
}

/** Keeps the focus inside the open drawer, and returns it afterwards. */
function FocusTrap({ panelRef, onEscape }: { panelRef: SidebarDrawerPanelProps['panelRef']; onEscape: () => void }) {
  const trapFocus = useFocusTrap(onEscape)
  useEffect(() => {
    trapFocus(panelRef.current)
  }, [trapFocus, panelRef])
  // When the drawer closes, `useFocusTrap` returns the focus to the page, which must not be inert any more. A layout
  // effect is cleaned up early enough for this.
  useLayoutEffect(() => () => setPageInert(false), [])
  return null
}

const setPageInert = (isInert: boolean): void => {
  document.querySelector('.app-root')?.toggleAttribute('inert', isInert)
}
