import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useEffect, useEffectEvent, useRef, type MouseEvent, type ReactNode, type Ref } from 'react'
import { usePageKey } from '@/core/navigation/usePageKey'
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
  /**
   * The form is being saved. The user can't close the sheet meanwhile, because the text is needed again if saving fails.
   * The sheet still closes when the user leaves the page or the folder.
   */
  isBusy?: boolean
  title?: ReactNode
  subtitle?: ReactNode
  headerActions?: ReactNode
  /** False if the sheet has its own "取消" button. */
  hasCloseButton?: boolean
  children?: ReactNode
  footer?: ReactNode
  className?: string
  contentClassName?: string
  contentRef?: Ref<HTMLDivElement>
  ariaLabel?: string
  /** The description for screen readers. Default: the subtitle. */
  description?: string
  /** For small forms: in a wide desktop window, the sheet is shown in the centre, not at the right edge. */
  isCentredWhenWide?: boolean
  /** Replaces the z-index classes of panel and backdrop. */
  layerClassName?: string
  maskClassName?: string
  /** Uses this palette instead of the user's, for sheets above a screen that is always dark. */
  palette?: string
}

/** A sheet that slides in from below, or from the right edge of a wide desktop window. */
export function BottomSheet({ open, isBusy = false, onClose, ...props }: BottomSheetProps) {
  const place = usePageKey()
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
    // React also passes on clicks from a sheet that was opened inside this one. They must not close this one.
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
        // Without a description, Radix logs a warning unless `aria-describedby` is removed.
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
          // Text typed while the form is being saved would be lost when the sheet closes.
          inert={isBusy}
          className={cn(
            'min-h-0 flex-1 overflow-y-auto px-5 pb-4',
            hasHeader ? 'pt-1' : 'pt-4',
            // Content that continues behind the footer fades out. At the end of the content only the padding fades.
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
 * On phones the panel itself gets the focus: the first field would open the soft keyboard, and a button would show a
 * focus ring. On desktops the first field gets it if it is empty, so that the user can type at once.
 */
function focusPanel(event: Event): void {
  event.preventDefault()
  const panel = event.currentTarget as HTMLElement
  const isAtDesk = panel.dataset.sheetPresentation !== 'bottom'
  const first = isAtDesk ? panel.querySelector<HTMLInputElement>('[data-slot=input], [data-slot=textarea]') : null
  panel.focus({ preventScroll: true })
  if (first?.value === '') first.focus({ preventScroll: true })
}
