import { useLayoutEffect, useRef } from 'react'
import { gentleScroll } from '@/ui/layout/reducedMotion'
import { keyStep, useWheelSteps } from './useWheelSteps'

interface DurationRulerProps {
  value: number
  max: number
  label: string
  onChange: (value: number) => void
}

const TICK = 12

/** A ruler that the user drags under a fixed mark to set a duration. Each step of the drag calls `onChange`. */
export function DurationRuler({ value, max, label, onChange }: DurationRulerProps) {
  const strip = useRef<HTMLDivElement>(null)
  const reported = useRef<number>(undefined)
  // Scrolls to `value` if it was changed elsewhere. If the user is dragging the ruler, it is already there, and
  // scrolling would make it jump.
  useLayoutEffect(() => {
    if (reported.current === value) return
    reported.current = value
    strip.current!.scrollLeft = value * TICK
  }, [value])
  const report = (next: number) => {
    const within = Math.min(max, Math.max(0, next))
    if (reported.current === within) return
    reported.current = within
    onChange(within)
  }
  const moveTo = (next: number) => {
    const within = Math.min(max, Math.max(0, next))
    report(within)
    strip.current!.scrollLeft = within * TICK
  }
  useWheelSteps(strip, (step) => moveTo(value + step))

  return (
    <div
      className="relative w-[66%]"
      // A click on the ring behind the ruler would end the editing.
      onClick={(event) => event.stopPropagation()}
    >
      <div
        ref={strip}
        role="slider"
        tabIndex={0}
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={max}
        aria-valuenow={value}
        onScroll={({ currentTarget }) => report(Math.round(currentTarget.scrollLeft / TICK))}
        onKeyDown={(event) => {
          const step = keyStep(event.key)
          if (step === undefined) return
          event.preventDefault()
          moveTo(value + step)
        }}
        className="flex h-touch snap-x snap-mandatory [scrollbar-width:none] overflow-x-auto overscroll-contain mask-[linear-gradient(90deg,transparent,#000_25%,#000_75%,transparent)] px-[calc(50%-6px)] [&::-webkit-scrollbar]:hidden"
      >
        {Array.from({ length: max + 1 }, (_, tick) => (
          <span
            key={tick}
            onClick={() => strip.current!.scrollTo({ left: tick * TICK, behavior: gentleScroll() })}
            className="relative flex w-3 shrink-0 snap-center justify-center pt-1"
          >
            <span className={tick % 5 ? 'h-2 w-px bg-input' : 'h-3.5 w-px bg-muted-foreground'} />
            {tick % 5 === 0 && (
              <span className="absolute top-5 text-2xs text-muted-foreground tabular-nums">{tick}</span>
            )}
          </span>
        ))}
      </div>
      <span
        aria-hidden
        className="pointer-events-none absolute top-0 left-1/2 -ml-px h-5 w-0.5 rounded-full bg-primary"
      />
    </div>
  )
}
