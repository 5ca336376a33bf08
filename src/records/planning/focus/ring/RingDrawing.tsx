import type { Ref } from 'react'
import { cn } from '@/ui/cn'

const RADIUS = 90
const CIRCUMFERENCE = 2 * Math.PI * RADIUS

export interface RingParts {
  arc: SVGCircleElement
  end: SVGCircleElement
}

/** Draws the arc over `fraction` of the ring, clockwise from the top, with a dot at its end. */
export function drawArc({ arc, end }: RingParts, fraction: number): void {
  // Rounded to a tenth of a unit, which is less than a pixel. Most frames then have the same length as the last one and
  // draw nothing.
  const length = (CIRCUMFERENCE * fraction).toFixed(1)
  if (arc.dataset.length === length) return
  const isFull = length === CIRCUMFERENCE.toFixed(1)
  arc.dataset.length = length
  arc.setAttribute('stroke-dasharray', `${length} ${CIRCUMFERENCE}`)
  // Because of its round line ends, an empty arc would still show a dot.
  arc.style.display = fraction > 0 ? '' : 'none'
  const angle = 2 * Math.PI * fraction
  end.setAttribute('cx', String(100 + RADIUS * Math.sin(angle)))
  end.setAttribute('cy', String(100 - RADIUS * Math.cos(angle)))
  end.style.display = fraction > 0 && !isFull ? '' : 'none'
}

interface RingDrawingProps {
  arcRef: Ref<SVGCircleElement>
  endRef: Ref<SVGCircleElement>
  isRunning: boolean
  isMuted: boolean
}

export function RingDrawing({ arcRef, endRef, isRunning, isMuted }: RingDrawingProps) {
  const color = isMuted
    ? 'stroke-muted-foreground'
    : 'stroke-primary in-data-refilling:stroke-muted-foreground! in-data-[theme=light]:stroke-[#8b5cf6]'
  const breathing = isRunning && 'animate-[breathe_4s_ease-in-out_infinite]'
  return (
    <>
      <span
        aria-hidden
        className={cn(
          'pointer-events-none absolute -inset-[28%] -z-1 rounded-full bg-[radial-gradient(closest-side,rgb(var(--primary-rgb)/.13),rgb(var(--primary-rgb)/.05)_62%,transparent)] in-data-[theme=light]:hidden',
          breathing,
        )}
      />
      <svg
        viewBox="0 0 200 200"
        aria-hidden
        className="pointer-events-none absolute inset-0 -z-1 size-full overflow-visible fill-none"
      >
        <circle cx="100" cy="100" r="98" className={cn('stroke-primary-line', breathing)} strokeWidth=".5" />
        <circle cx="100" cy="100" r={RADIUS} className="stroke-fill-hover" strokeWidth="6" />
        <circle
          ref={arcRef}
          cx="100"
          cy="100"
          r={RADIUS}
          transform="rotate(-90 100 100)"
          strokeWidth="6"
          strokeLinecap="round"
          className={color}
        />
        <circle ref={endRef} r="5" strokeWidth="3" className={cn('fill-background', color)} />
      </svg>
    </>
  )
}
