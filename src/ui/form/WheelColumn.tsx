import { useEffect, useId, useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode } from 'react'
import { cn } from '../cn'

const ROW_PX = 44

interface WheelColumnProps {
  items: readonly string[]
  /** Index of the chosen item. */
  value: number
  onChange: (index: number) => void
  label: string
}

/**
 * A wheel picker, turned by finger, mouse wheel, click or arrow keys. The item in the middle is selected. Scroll
 * anchoring is off, because the larger text of the selected row would shift the wheel.
 */
export function WheelColumn({ items, value, onChange, label }: WheelColumnProps) {
  const id = useId()
  const wheel = useRef<HTMLDivElement>(null)
  const frame = useRef(0)
  /** The index to which the wheel is scrolling by itself. Items that pass the middle on the way aren't selected. */
  const glidesTo = useRef<number>(undefined)

  const rowInMiddle = () => Math.round(wheel.current!.scrollTop / ROW_PX)
  const clamp = (index: number) => Math.min(items.length - 1, Math.max(0, index))

  // The first value is shown without animation; later values are scrolled to smoothly.
  const [firstValue] = useState(value)
  useLayoutEffect(() => {
    const element = wheel.current!
    element.style.scrollBehavior = 'auto'
    element.scrollTop = ROW_PX * firstValue
    element.style.scrollBehavior = ''
    return () => cancelAnimationFrame(frame.current)
  }, [firstValue])
  useEffect(() => {
    // If the user has turned the wheel to this value, the wheel doesn't have to move.
    if (glidesTo.current === undefined && rowInMiddle() === value) return
    wheel.current!.scrollTop = ROW_PX * value
    glidesTo.current = rowInMiddle() === value ? undefined : value
  }, [value, items.length])

  const readPosition = () => {
    const index = clamp(rowInMiddle())
    if (glidesTo.current !== undefined) {
      if (index === glidesTo.current) glidesTo.current = undefined
      return
    }
    if (index !== value) onChange(index)
  }
  const scheduleReading = () => {
    cancelAnimationFrame(frame.current)
    frame.current = requestAnimationFrame(readPosition)
  }
  const takeOver = () => {
    glidesTo.current = undefined
  }
  const turnByKey = (event: KeyboardEvent) => {
    const steps: Record<string, number> = {
      ArrowUp: value - 1,
      ArrowDown: value + 1,
      PageUp: value - 5,
      PageDown: value + 5,
      Home: 0,
      End: items.length - 1,
    }
    const next = steps[event.key]
    if (next === undefined) return
    event.preventDefault()
    if (clamp(next) !== value) onChange(clamp(next))
  }

  return (
    <div
      ref={wheel}
      role="listbox"
      tabIndex={0}
      aria-label={label}
      aria-activedescendant={`${id}${value}`}
      onScroll={scheduleReading}
      onPointerDown={takeOver}
      onWheel={takeOver}
      onKeyDown={turnByKey}
      className="group/wheel relative h-[220px] w-[80px] snap-y snap-mandatory [scrollbar-width:none] overflow-y-auto overscroll-contain scroll-smooth py-[88px] outline-none [overflow-anchor:none] [&::-webkit-scrollbar]:hidden"
    >
      {items.map((item, index) => (
        <button
          key={item}
          id={`${id}${index}`}
          type="button"
          role="option"
          tabIndex={-1}
          aria-selected={index === value}
          onClick={() => onChange(index)}
          className={cn(
            'block h-[44px] w-full snap-center tabular-nums',
            index === value
              ? 'rounded-control text-xl font-semibold text-primary -outline-offset-2 outline-ring group-focus-visible/wheel:outline-2'
              : 'text-base text-muted-foreground',
          )}
        >
          {item}
        </button>
      ))}
    </div>
  )
}

interface WheelGroupProps {
  widthClassName: string
  /** Captions above the wheels. */
  labels: ReactNode
  children: ReactNode
}

/** Wheels side by side, with a band behind the selected row. */
export const WheelGroup = ({ widthClassName, labels, children }: WheelGroupProps) => (
  <div className={cn('mx-auto max-w-full', widthClassName)}>
    <div aria-hidden className="flex justify-between pb-1 text-center text-xs text-muted-foreground">
      {labels}
    </div>
    <div className="relative">
      <div className="absolute inset-x-0 top-[88px] h-[44px] rounded-control bg-fill" />
      <div className="relative flex justify-between [mask-image:linear-gradient(transparent,#000_56px,#000_calc(100%-56px),transparent)]">
        {children}
      </div>
    </div>
  </div>
)
