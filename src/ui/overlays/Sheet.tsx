import { X } from 'lucide-react'
import { Dialog as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { useOverlayCloser } from './OverlayCloser'
import {
  PC_SHEET_DRAWER_CLASS,
  PC_SHEET_MASK_CLASS,
  useSheetPresentation,
  type SheetPresentation,
} from './sheetPresentation'
import { dragOpacity, dragTransform, useDragToClose } from './useDragToClose'

export const Sheet = (props: ComponentProps<typeof Primitive.Root>) => <Primitive.Root data-slot="sheet" {...props} />

export const SheetClose = (props: ComponentProps<typeof Primitive.Close>) => (
  <Primitive.Close data-slot="sheet-close" {...props} />
)

const SIDES = {
  right: 'inset-y-0 right-0 w-3/4 border-l sm:max-w-sm',
  left: 'inset-y-0 left-0 w-3/4 border-r sm:max-w-sm',
  top: 'inset-x-0 top-0 border-b',
  bottom: 'pc-sheet-center pc-sheet-width inset-x-0 bottom-0 mx-auto w-full max-w-3xl rounded-t-panel border-t',
}

interface SheetContentProps extends ComponentProps<typeof Primitive.Content> {
  side?: keyof typeof SIDES
  /** How a sheet from below stands in a wide window; by itself it chooses. */
  presentation?: SheetPresentation
  showCloseButton?: boolean
  overlayClassName?: string
}

/** A panel that slides in from an edge. From below it can be pulled down; in a wide desktop window it stands at the right. */
export function SheetContent(props: SheetContentProps) {
  return (
    <Primitive.Portal data-slot="sheet-portal">
      <SheetPanel {...props} />
    </Primitive.Portal>
  )
}

function SheetPanel({
  side = 'right',
  presentation,
  showCloseButton = true,
  className,
  overlayClassName,
  style,
  children,
  ...rest
}: SheetContentProps) {
  const chosen = useSheetPresentation()
  const shown = side === 'bottom' ? (presentation ?? chosen) : undefined
  const { close, closer } = useOverlayCloser()
  const { sheetRef, ...drag } = useDragToClose({ onClose: close, enabled: shown === 'bottom' })
  const isDrawer = shown === 'drawer'
  return (
    <>
      <Primitive.Overlay
        data-slot="sheet-overlay"
        className={cn('fade fixed inset-0 z-overlay bg-scrim', isDrawer && PC_SHEET_MASK_CLASS, overlayClassName)}
        style={dragOpacity(drag)}
      />
      <Primitive.Content
        ref={sheetRef}
        data-slot="sheet-content"
        data-side={side}
        data-sheet-presentation={shown}
        data-surface="overlay"
        className={cn(
          'slide fixed z-overlay flex flex-col gap-4 border-0 outline-none',
          isDrawer ? PC_SHEET_DRAWER_CLASS : SIDES[side],
          className,
        )}
        style={{ ...(shown === 'bottom' && dragTransform(drag)), ...style }}
        {...rest}
      >
        {children}
        {showCloseButton && (
          <Primitive.Close className="absolute top-4 right-4 rounded-inner text-muted-foreground after:absolute after:-inset-3.5 after:content-[''] hover:text-foreground">
            <X size={16} />
            <span className="sr-only">关闭</span>
          </Primitive.Close>
        )}
        {closer}
      </Primitive.Content>
    </>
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
