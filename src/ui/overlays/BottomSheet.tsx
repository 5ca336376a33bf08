import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useEffect, useEffectEvent, useRef, type MouseEvent, type ReactNode, type Ref } from 'react'
import { usePlace } from '@/core/navigation/usePlace'
import { cn } from '../cn'
import { Button } from '../form/Button'
import { getPortalRoot } from './portalRoot'
import { SheetHandle } from './SheetHandle'
import { PC_SHEET_DRAWER_CLASS, PC_SHEET_MASK_CLASS, useSheetPresentation } from './sheetPresentation'
import { dragOpacity, dragTransform, useDragToClose } from './useDragToClose'
import { useFocusAfterSaving } from './useFocusAfterSaving'
import { useOverlayClose } from './useOverlayClose'

interface BottomSheetProps {
  open: boolean
  /** Called for every way of closing; the sheet keeps no state of its own. */
  onClose: () => void
  /** While its form is being saved, only a change of page or folder closes the sheet: a refused save needs the text again. */
  isBusy?: boolean
  title?: ReactNode
  subtitle?: ReactNode
  headerActions?: ReactNode
  /** Not where a button of the sheet's own says "取消". */
  hasCloseButton?: boolean
  children?: ReactNode
  footer?: ReactNode
  className?: string
  contentClassName?: string
  contentRef?: Ref<HTMLDivElement>
  ariaLabel?: string
  /** What a screen reader says of the sheet; the subtitle when it is left out. */
  description?: string
  /** In a wide desktop window it stands in the middle, as a small form does, and not at the right edge. */
  isCentredWhenWide?: boolean
  /** Replaces the layers of panel and mask. */
  layerClassName?: string
  maskClassName?: string
  /** Wears these colours, whatever the user's own are: for sheets in a dark room. */
  palette?: string
}

/** The app's sheet from below; at the right edge of a wide desktop window. */
export function BottomSheet({ open, isBusy = false, onClose, ...props }: BottomSheetProps) {
  const place = usePlace()
  const seen = useRef(place)
  const close = useEffectEvent(() => open && onClose())
  useEffect(() => {
    if (seen.current !== place) close()
    seen.current = place
  }, [place])
  return (
    open && (
      <Dialog.Root open onOpenChange={() => isBusy || onClose()}>
        <OpenSheet {...props} isBusy={isBusy} onClose={onClose} />
      </Dialog.Root>
    )
  )
}

function OpenSheet({
  onClose,
  isBusy,
  title,
  subtitle,
  headerActions,
  hasCloseButton = true,
  children,
  footer,
  className,
  contentClassName,
  contentRef,
  ariaLabel,
  description,
  isCentredWhenWide,
  layerClassName,
  maskClassName,
  palette,
}: Omit<BottomSheetProps, 'open'>) {
  const isWide = useSheetPresentation() === 'drawer'
  const presentation = !isWide ? 'bottom' : isCentredWhenWide ? 'dialog' : 'drawer'
  const isDrawer = presentation === 'drawer'
  const hasHeader = Boolean(title || subtitle)
  const Subtitle = description ? 'p' : Dialog.Description
  const { guards, closer } = useOverlayClose({ onOpenAutoFocus: focusPanel })
  const { sheetRef, ...drag } = useDragToClose({ onClose, enabled: !isWide && !isBusy })
  useFocusAfterSaving(isBusy)

  const closeOnMarked = ({ target, currentTarget }: MouseEvent) => {
    const marked = (target as Element).closest('[data-bottom-sheet-close]')
    // Presses in a sheet that was opened from this one arrive here too; they are not meant for this one.
    if (marked && currentTarget.contains(marked) && !isBusy) onClose()
  }
  return (
    <Dialog.Portal container={getPortalRoot('bottom-sheet')}>
      <Dialog.Overlay
        data-bottom-sheet-mask
        className={cn(
          'fade fixed inset-0 bg-scrim',
          isDrawer && PC_SHEET_MASK_CLASS,
          layerClassName ?? 'z-dock',
          maskClassName,
        )}
        style={dragOpacity(drag)}
      />
      <Dialog.Content
        ref={sheetRef}
        aria-modal="true"
        {...(ariaLabel && { 'aria-label': ariaLabel, 'aria-labelledby': undefined })}
        // Radix names the description itself, and misses it where there is none.
        {...(!subtitle && !description && { 'aria-describedby': undefined })}
        data-slot="bottom-sheet"
        data-surface="overlay"
        data-sheet-presentation={presentation}
        {...(palette && { 'data-palette-preview': palette, 'data-preview-glass': 'on' })}
        className={cn(
          'flex flex-col outline-none',
          presentation === 'dialog' ? 'pop' : 'slide',
          presentation === 'dialog' &&
            'fixed inset-0 m-auto h-fit max-h-[calc(100dvh-2rem)] w-full max-w-lg overflow-hidden rounded-panel',
          isDrawer && PC_SHEET_DRAWER_CLASS,
          !isWide &&
            'pc-sheet-width fixed inset-x-0 bottom-0 mx-auto max-h-[80dvh] rounded-t-panel border-0 border-t pb-[max(var(--safe-area-bottom),.5rem)]',
          layerClassName ?? 'z-sheet',
          className,
        )}
        style={isWide ? undefined : dragTransform(drag)}
        onClick={closeOnMarked}
        {...guards}
      >
        {closer}
        {!isWide && <SheetHandle />}
        {description && <Dialog.Description className="sr-only">{description}</Dialog.Description>}
        {hasHeader && (
          <header data-sheet-grip className={cn('shrink-0 pr-2 pb-1 pl-5', isWide ? 'pt-3.5' : 'pt-1')}>
            <div className="flex min-h-9 items-center gap-2">
              {title && <Dialog.Title className="min-w-0 truncate text-lg font-semibold">{title}</Dialog.Title>}
              <span className="flex-1" />
              {headerActions}
              {hasCloseButton && (
                <Button variant="ghost" size="icon-sm" data-bottom-sheet-close aria-label="关闭" disabled={isBusy}>
                  <X size={18} aria-hidden />
                </Button>
              )}
            </div>
            {subtitle && (
              <Subtitle className="pr-3 text-xs wrap-anywhere break-keep text-muted-foreground">{subtitle}</Subtitle>
            )}
          </header>
        )}
        <div
          ref={contentRef}
          data-sheet-scroll
          // What is typed after the form has gone out would be lost with the sheet.
          inert={isBusy}
          className={cn(
            'min-h-0 flex-1 overflow-y-auto px-5 pb-4',
            hasHeader ? 'pt-1' : 'pt-4',
            // What goes on below the buttons fades out; at the end only the padding does.
            footer && '[mask-image:linear-gradient(to_top,transparent,black_1rem)]',
            contentClassName,
          )}
        >
          {children}
        </div>
        {footer && <footer className={cn('flex shrink-0 gap-3 px-5 pt-2', isWide ? 'pb-5' : 'pb-3')}>{footer}</footer>}
      </Dialog.Content>
    </Dialog.Portal>
  )
}

/**
 * On a phone the focus on the first field would bring up the keyboard, and on a button it draws a ring. At a desk one
 * writes at once: there a first field that is still empty has it.
 */
function focusPanel(event: Event): void {
  event.preventDefault()
  const panel = event.currentTarget as HTMLElement
  const isAtDesk = panel.dataset.sheetPresentation !== 'bottom'
  const first = isAtDesk ? panel.querySelector<HTMLInputElement>('[data-slot=input], [data-slot=textarea]') : null
  panel.focus({ preventScroll: true })
  if (first?.value === '') first.focus({ preventScroll: true })
}
