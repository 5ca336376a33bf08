import { Dialog as Primitive } from 'radix-ui'
import type { ComponentPropsWithoutRef, ComponentProps } from 'react'
import { cn } from '../cn'
import { OverlayCloseButton } from './OverlayCloseButton'
import {
  PC_SHEET_DRAWER_CLASS,
  PC_SHEET_MASK_CLASS,
  useSheetPresentation,
  type SheetPresentation,
} from './sheetPresentation'
import { dragOpacity, dragTransform, useDragToClose } from './useDragToClose'
import { ModalOverlay, useOverlayClose } from './useOverlayClose'

export const Sheet = (props: ComponentProps<typeof Primitive.Root>) => (
  <ModalOverlay value={props.modal !== false}>
    <Primitive.Root data-slot="sheet" {...props} />
  </ModalOverlay>
)

export const SheetClose = (props: ComponentProps<typeof Primitive.Close>) => (
  <Primitive.Close data-slot="sheet-close" {...props} />
)

const SIDES = {
  right: 'inset-y-0 right-0 w-3/4 border-0 border-l sm:max-w-sm',
  left: 'inset-y-0 left-0 w-3/4 border-0 border-r sm:max-w-sm',
  top: 'inset-x-0 top-0 border-0 border-b',
  bottom: 'pc-sheet-center pc-sheet-width bottom-0 mx-auto rounded-t-panel border-0 border-t max-tablet:inset-x-0',
}

interface SheetContentProps extends ComponentPropsWithoutRef<typeof Primitive.Content> {
  side?: keyof typeof SIDES
  /** How a bottom sheet is shown. By default this depends on the width of the window. */
  presentation?: SheetPresentation
  showCloseButton?: boolean
  overlayClassName?: string
}

/**
 * A panel that slides in from one edge. The back action, Escape and a press outside close it; a bottom sheet can also
 * be dragged down.
 */
export function SheetContent({
  side = 'right',
  presentation,
  showCloseButton = true,
  className,
  overlayClassName,
  style,
  children,
  onOpenAutoFocus,
  onCloseAutoFocus,
  onPointerDownOutside,
  ...rest
}: SheetContentProps) {
  const chosen = useSheetPresentation()
  const shown = side === 'bottom' ? (presentation ?? chosen) : undefined
  const isDrawer = shown === 'drawer'
  const { close, guards, closer } = useOverlayClose({ onOpenAutoFocus, onCloseAutoFocus, onPointerDownOutside })
  const { sheetRef, ...drag } = useDragToClose({ onClose: close, enabled: shown === 'bottom' })
  return (
    <Primitive.Portal data-slot="sheet-portal">
      <Primitive.Overlay
        data-slot="sheet-overlay"
        className={cn('fade layer-overlay fixed inset-0 bg-scrim', isDrawer && PC_SHEET_MASK_CLASS, overlayClassName)}
        style={dragOpacity(drag)}
      />
      <Primitive.Content
        ref={sheetRef}
        data-slot="sheet-content"
        data-side={side}
        data-sheet-presentation={shown}
        data-surface="overlay"
        className={cn(
          'slide layer-overlay fixed flex flex-col gap-4 outline-none',
          isDrawer ? PC_SHEET_DRAWER_CLASS : SIDES[side],
          className,
        )}
        style={{ ...(shown === 'bottom' && dragTransform(drag)), ...style }}
        {...guards}
        {...rest}
      >
        {closer}
        {children}
        {showCloseButton && <OverlayCloseButton />}
      </Primitive.Content>
    </Primitive.Portal>
  )
}

export const SheetHeader = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div data-slot="sheet-header" className={cn('flex flex-col gap-1.5 p-4', className)} {...rest} />
)

export const SheetTitle = ({ className, ...rest }: ComponentProps<typeof Primitive.Title>) => (
  <Primitive.Title data-slot="sheet-title" className={cn('text-lg font-semibold', className)} {...rest} />
)

export const SheetDescription = ({ className, ...rest }: ComponentProps<typeof Primitive.Description>) => (
  <Primitive.Description
    data-slot="sheet-description"
    className={cn('text-sm text-muted-foreground', className)}
    {...rest}
  />
)
