import { Dialog as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { Button, type ButtonProps } from '../form/Button'
import { DialogDescription, DialogHeader, DialogTitle } from './Dialog'
import { useOverlayCloser } from './OverlayCloser'
import { dragOpacity, useDragToClose } from './useDragToClose'

/** A question that has to be answered before anything else. It stands above every other overlay. */
export const AlertDialog = (props: ComponentProps<typeof Primitive.Root>) => (
  <Primitive.Root data-slot="alert-dialog" {...props} />
)

interface AlertDialogContentProps extends ComponentProps<typeof Primitive.Content> {
  size?: 'default' | 'sm'
  /** Replaces the layer of card and surround. */
  layerClassName?: string
}

export function AlertDialogContent(props: AlertDialogContentProps) {
  return (
    <Primitive.Portal>
      <AlertCard {...props} />
    </Primitive.Portal>
  )
}

function AlertCard({
  size = 'default',
  layerClassName = 'z-alert',
  className,
  children,
  ...rest
}: AlertDialogContentProps) {
  const { close, closer } = useOverlayCloser()
  const { sheetRef, ...drag } = useDragToClose({ onClose: close, variant: 'center' })
  return (
    <>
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
          'pop fixed top-1/2 left-1/2 grid w-[calc(100vw-2rem)] -translate-x-1/2 -translate-y-1/2 gap-4 rounded-panel p-6 outline-none',
          size === 'sm' ? 'max-w-80' : 'max-w-100',
          layerClassName,
          className,
        )}
        {...rest}
      >
        {children}
        {closer}
      </Primitive.Content>
    </>
  )
}

export const AlertDialogHeader = (props: ComponentProps<typeof DialogHeader>) => (
  <DialogHeader data-slot="alert-dialog-header" {...props} />
)

export const AlertDialogTitle = (props: ComponentProps<typeof DialogTitle>) => (
  <DialogTitle data-slot="alert-dialog-title" {...props} />
)

export const AlertDialogDescription = (props: ComponentProps<typeof DialogDescription>) => (
  <DialogDescription data-slot="alert-dialog-description" {...props} />
)

export const AlertDialogFooter = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div data-slot="alert-dialog-footer" className={cn('flex gap-2 *:flex-1', className)} {...rest} />
)

export const AlertDialogCancel = (props: ButtonProps) => (
  <Primitive.Close asChild>
    <Button data-slot="alert-dialog-cancel" variant="outline" {...props} />
  </Primitive.Close>
)

export const AlertDialogAction = (props: ButtonProps) => (
  <Primitive.Close asChild>
    <Button data-slot="alert-dialog-action" {...props} />
  </Primitive.Close>
)
