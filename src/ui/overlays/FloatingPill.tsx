import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { useDraggableFloat } from './useDraggableFloat'

interface FloatingPillProps {
  isVisible: boolean
  /** A value that changes whenever the size of the pill may have changed. */
  measureKey?: unknown
  /** The initial distance from the top, in px. */
  initialY?: number
  /** The accessible name: what a tap does. */
  label: string
  onOpen: () => void
  className?: string
  /** Buttons in the content can be pressed separately. */
  children: ReactNode
}

/** A small floating pill above all pages. A tap opens the thing that it represents, and the user can drag it away. */
export function FloatingPill(props: FloatingPillProps) {
  const { isVisible, measureKey, initialY, label, onOpen, className, children } = props
  const { pos, elRef, movedRef, ...drag } = useDraggableFloat({ visible: isVisible, measureKey, initialY })
  if (!isVisible) return null
  return (
    <div
      ref={elRef}
      role="group"
      aria-label={label}
      data-surface="raised"
      data-state="open"
      data-keep-clear
      style={{ left: pos?.x, top: pos?.y, visibility: pos ? undefined : 'hidden' }}
      className={cn(
        'pop fixed z-dock flex items-center rounded-full shadow-raised select-none',
        // While a dialog is open, the pill is below it. Otherwise a press on the pill would close the dialog.
        'in-data-scroll-locked:z-tabbar',
        className,
      )}
    >
      <button
        type="button"
        aria-label={label}
        className="absolute inset-0 cursor-grab touch-none rounded-full active:cursor-grabbing"
        {...drag}
        onPointerCancel={drag.onPointerUp}
        onClick={() => {
          if (!movedRef.current) onOpen()
          // Otherwise the pill would ignore the Enter key after it was dragged.
          movedRef.current = false
        }}
      />
      <div className="pointer-events-none relative flex min-w-0 items-center gap-2 [&_button]:pointer-events-auto">
        {children}
      </div>
    </div>
  )
}
