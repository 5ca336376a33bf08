import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { useDraggableFloat } from './useDraggableFloat'

interface FloatingPillProps {
  isVisible: boolean
  /** Changes whenever the pill may have another size. */
  measureKey?: unknown
  /** How far from the top it first stands, in pixels. */
  initialY?: number
  /** What a tap does, in words. */
  label: string
  onOpen: () => void
  className?: string
  /** Buttons among them are pressed on their own. */
  children: ReactNode
}

/** A small pill over every page: a tap opens what it stands for, a drag moves it out of the way. */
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
        // Above an open dialog a press on it would close that.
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
          // A press of the keyboard is no drag.
          movedRef.current = false
        }}
      />
      <div className="pointer-events-none relative flex min-w-0 items-center gap-2 [&_button]:pointer-events-auto">
        {children}
      </div>
    </div>
  )
}
