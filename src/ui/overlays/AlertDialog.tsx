import { Dialog as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { Button, type ButtonProps } from '../form/Button'
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './Dialog'
import { dragOpacity, useDragToClose } from './useDragToClose'
import { useOverlayClose } from './useOverlayClose'

/** A dialog that asks a question, such as whether to delete a record. Shown above dialogs and sheets. */
export const AlertDialog = (props: ComponentProps<typeof Primitive.Root>) => (
  <Primitive.Root data-slot="alert-dialog" {...props} />
)

interface AlertDialogContentProps extends ComponentProps<typeof Primitive.Content> {
  size?: 'default' | 'sm'
  /** Replaces the z-index class of dialog and backdrop. */
  layerClassName?: string
}

export function AlertDialogContent({
  size = 'default',
  layerClassName = 'z-alert',
  className,
  children,
  onCloseAutoFocus,
  onPointerDownOutside,
  ...rest
}: AlertDialogContentProps) {
  const { close, guards, closer } = useOverlayClose({ onCloseAutoFocus, onPointerDownOutside })
  const { sheetRef, ...drag } = useDragToClose({ onClose: close, variant: 'center' })
  return (
    <Primitive.Portal data-slot="alert-dialog-portal">
      <Primitive.Overlay
        ref={sheetRef}
        data-slot="alert-dialog-overlay"
        className={cn('fade fixed inset-0 bg-scrim', layerClassName)}
        style={dragOpacity(drag)}
      />
      <Primitive.Content
        role="alertdialog"
        data-slot="alert-dialog-content"
        data-dialog-body
        data-surface="overlay"
        className={cn(
          'pop fixed inset-0 m-auto grid h-fit max-h-[calc(100dvh-2rem)] w-[calc(100vw-2rem)] content-start gap-4 overflow-y-auto rounded-panel p-6 outline-none',
          size === 'sm' ? 'max-w-80' : 'max-w-100',
          layerClassName,
          className,
        )}
        {...guards}
        {...rest}
      >
        {closer}
        {children}
      </Primitive.Content>
    </Primitive.Portal>
  )
}

export const AlertDialogHeader = ({ className, ...rest }: ComponentProps<typeof DialogHeader>) => (
  <DialogHeader data-slot="alert-dialog-header" className={cn('gap-1.5', className)} {...rest} />
)

export const AlertDialogTitle = (props: ComponentProps<typeof DialogTitle>) => (
  <DialogTitle data-slot="alert-dialog-title" {...props} />
)

export const AlertDialogDescription = (props: ComponentProps<typeof DialogDescription>) => (
  <DialogDescription data-slot="alert-dialog-description" {...props} />
)

export const AlertDialogFooter = ({ className, ...rest }: ComponentProps<'div'>) => (
  <DialogFooter data-slot="alert-dialog-footer" className={cn('gap-3', className)} {...rest} />
)

export const AlertDialogCancel = (props: ButtonProps) => (
  <Primitive.Close asChild>
    <Button data-slot="alert-dialog-cancel" variant="secondary" {...props} />
  </Primitive.Close>
)

/**
 * The button that answers the question: runs its `onClick`, then closes the dialog, unless `onClick` calls
 * `preventDefault`.
 */
export const AlertDialogAction = (props: ButtonProps) => (
  <Primitive.Close asChild>
    <Button data-slot="alert-dialog-action" {...props} />
  </Primitive.Close>
)
