import { Dialog as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { Button } from '../form/Button'
import { OverlayCloseButton } from './OverlayCloseButton'
import { dragOpacity, useDragToClose } from './useDragToClose'
import { ModalOverlay, useOverlayClose } from './useOverlayClose'

export const Dialog = (props: ComponentProps<typeof Primitive.Root>) => (
  <ModalOverlay value={props.modal !== false}>
    <Primitive.Root data-slot="dialog" {...props} />
  </ModalOverlay>
)

export const DialogClose = (props: ComponentProps<typeof Primitive.Close>) => (
  <Primitive.Close data-slot="dialog-close" {...props} />
)

interface DialogContentProps extends ComponentProps<typeof Primitive.Content> {
  overlayClassName?: string
  /** With "custom" the caller's classes set the position. */
  position?: 'center' | 'custom'
  showCloseButton?: boolean
}

/**
 * A dialog above the page. The back action, Escape and a press outside close it, and on phones also dragging the
 * backdrop down.
 */
export function DialogContent({
  className,
  overlayClassName,
  children,
  position = 'center',
  showCloseButton = true,
  onOpenAutoFocus,
  onCloseAutoFocus,
  onPointerDownOutside,
  ...rest
}: DialogContentProps) {
  const { close, guards, closer } = useOverlayClose({ onOpenAutoFocus, onCloseAutoFocus, onPointerDownOutside })
  const { sheetRef, ...drag } = useDragToClose({ onClose: close, variant: 'center' })
  return (
    <Primitive.Portal data-slot="dialog-portal">
      <Primitive.Overlay
        ref={sheetRef}
        data-slot="dialog-overlay"
        className={cn('fade layer-overlay fixed inset-0 bg-scrim', overlayClassName)}
        style={dragOpacity(drag)}
      />
      <Primitive.Content
        data-slot="dialog-content"
        data-dialog-body
        data-surface="overlay"
        className={cn(
          'pop layer-overlay fixed grid w-[calc(100vw-2rem)] gap-4 rounded-panel p-6 outline-none sm:max-w-lg',
          // Without `content-start` WebKit stretches the rows of this grid over the whole height.
          position === 'center' && 'inset-0 m-auto h-fit max-h-[calc(100dvh-2rem)] content-start overflow-y-auto',
          showCloseButton && '*:data-[slot=dialog-header]:pr-8',
          className,
        )}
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

export const DialogHeader = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div data-slot="dialog-header" className={cn('flex flex-col gap-2 text-left', className)} {...rest} />
)

export const DialogTitle = ({ className, ...rest }: ComponentProps<typeof Primitive.Title>) => (
  <Primitive.Title data-slot="dialog-title" className={cn('text-lg font-semibold', className)} {...rest} />
)

export const DialogDescription = ({ className, ...rest }: ComponentProps<typeof Primitive.Description>) => (
  <Primitive.Description
    data-slot="dialog-description"
    className={cn('text-sm wrap-anywhere break-keep text-balance text-muted-foreground', className)}
    {...rest}
  />
)

interface DialogFooterProps extends ComponentProps<'div'> {
  showCloseButton?: boolean
}

export const DialogFooter = ({ className, showCloseButton = false, children, ...rest }: DialogFooterProps) => (
  <div data-slot="dialog-footer" className={cn('flex gap-2 *:flex-1', className)} {...rest}>
    {children}
    {showCloseButton && (
      <Primitive.Close asChild>
        <Button variant="outline">Close</Button>
      </Primitive.Close>
    )}
  </div>
)
