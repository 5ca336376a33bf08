import { X } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useRef, type MouseEvent, type ReactNode, type Ref } from 'react'
import { createPortal } from 'react-dom'
import { usePathname } from 'wouter/use-browser-location'
import { useBackInterceptor } from '@/core/base/useBackInterceptor'
import { cn } from '../cn'
import { getPortalRoot } from './portalRoot'
import { PC_SHEET_DRAWER_CLASS, PC_SHEET_MASK_CLASS, useSheetPresentation } from './sheetPresentation'
import { dragOpacity, dragTransform, useDragToClose } from './useDragToClose'
import { useFocusTrap } from './useFocusTrap'

interface BottomSheetProps {
  open: boolean
  /** Called for every way of closing; the sheet keeps no state of its own. */
  onClose: () => void
  title?: ReactNode
  subtitle?: ReactNode
  headerActions?: ReactNode
  children?: ReactNode
  footer?: ReactNode
  className?: string
  contentClassName?: string
  contentRef?: Ref<HTMLDivElement>
  ariaLabel?: string
  ariaDescribedBy?: string
  /** Replaces the layers of panel and mask. */
  layerClassName?: string
}

/** The app's sheet from below; at the right edge of a wide desktop window. */
export function BottomSheet({ open, ...props }: BottomSheetProps) {
  const path = usePathname()
  const seen = useRef(path)
  const { onClose } = props
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (seen.current !== path) close()
    seen.current = path
  }, [path])
  return open && createPortal(<OpenSheet {...props} />, getPortalRoot('bottom-sheet'))
}

function OpenSheet({
  onClose,
  title,
  subtitle,
  headerActions,
  children,
  footer,
  className,
  contentClassName,
  contentRef,
  ariaLabel,
  ariaDescribedBy,
  layerClassName,
}: Omit<BottomSheetProps, 'open'>) {
  const presentation = useSheetPresentation()
  const isDrawer = presentation === 'drawer'
  const { sheetRef, ...drag } = useDragToClose({ onClose, enabled: !isDrawer })
  const titleId = useId()
  const trapRef = useFocusTrap(onClose)
  useBackInterceptor(() => {
    onClose()
    return true
  })
  useEffect(() => (isDrawer ? lockPageScroll() : undefined), [isDrawer])

  const panelRef = (element: HTMLDivElement | null) => {
    sheetRef(element)
    trapRef(element)
  }
  // Only presses inside this sheet count: another one may be open above or below it.
  const closeOnMarked = (event: MouseEvent) => {
    if ((event.target as Element).closest('[data-bottom-sheet-close], [data-bottom-sheet-mask]')) onClose()
  }
  return (
    <div data-state="open" onClick={closeOnMarked}>
      <div
        data-bottom-sheet-mask
        data-state="open"
        className={cn('fade fixed inset-0 z-dock bg-scrim', isDrawer && PC_SHEET_MASK_CLASS, layerClassName)}
        style={dragOpacity(drag)}
      />
      <div
        ref={panelRef}
        role="dialog"
        aria-modal="true"
        aria-label={ariaLabel}
        aria-labelledby={!ariaLabel && title ? titleId : undefined}
        aria-describedby={ariaDescribedBy}
        tabIndex={-1}
        data-slot="bottom-sheet"
        data-state="open"
        data-surface="overlay"
        data-sheet-presentation={presentation}
        className={cn(
          'slide z-sheet flex flex-col outline-none',
          isDrawer
            ? PC_SHEET_DRAWER_CLASS
            : 'pc-sheet-width fixed inset-x-0 bottom-0 mx-auto max-h-[80dvh] w-full rounded-t-panel border-x-0 border-b-0 pb-safe-bottom',
          layerClassName,
          className,
        )}
        style={isDrawer ? undefined : dragTransform(drag)}
      >
        {!isDrawer && <span aria-hidden className="mx-auto mt-2 mb-1 h-1 w-8 shrink-0 rounded-full bg-input" />}
        {(title || subtitle) && (
          <header className="shrink-0 px-4 pt-2 pb-1">
            <div className="flex min-h-9 items-center gap-2">
              <h2 id={titleId} className="min-w-0 flex-1 truncate text-lg font-semibold">
                {title}
              </h2>
              {headerActions}
              <button
                type="button"
                data-bottom-sheet-close
                aria-label="关闭"
                className="relative grid size-9 place-items-center rounded-inner text-muted-foreground after:absolute after:-inset-1 after:content-[''] hover:bg-fill"
              >
                <X size={18} />
              </button>
            </div>
            {subtitle && <p className="text-xs text-muted-foreground">{subtitle}</p>}
          </header>
        )}
        <div ref={contentRef} data-sheet-scroll className={cn('min-h-0 flex-1 overflow-y-auto p-4', contentClassName)}>
          {children}
        </div>
        {footer && <footer className="flex shrink-0 gap-3 px-4 pt-2 pb-4">{footer}</footer>}
      </div>
    </div>
  )
}

let openDrawers = 0

/** The page behind stays where it is until the last drawer has closed. */
function lockPageScroll(): () => void {
  openDrawers += 1
  document.body.style.overflow = 'hidden'
  return () => {
    openDrawers -= 1
    if (openDrawers === 0) document.body.style.overflow = ''
  }
}
