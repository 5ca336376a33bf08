import { useEffect, useRef, useState, type PointerEvent } from 'react'
import { cn } from '@/ui/cn'
import { dotAt, DOTS, GRID_SIZE, type Point } from './patternGrid'

const SHOWN_MS = 300

interface PatternLockProps {
  /** Called with every drawn pattern, even if it has only one dot. */
  onComplete: (pattern: string) => void
  hasError?: boolean
  disabled?: boolean
}

/** A grid of nine dots for drawing a pattern. To clear it, give the component a new `key`. */
export function PatternLock({ onComplete, hasError = false, disabled = false }: PatternLockProps) {
  const [dots, setDots] = useState<number[]>([])
  const [finger, setFinger] = useState<Point>()
  /** The numbers of the dots drawn so far. A ref, because several move events may arrive before the next render. */
  const drawn = useRef<number[]>(undefined)
  const clearing = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(clearing.current), [])

  const show = (list: number[], at?: Point) => {
    setDots(list)
    setFinger(at)
  }
  const start = (event: PointerEvent<SVGSVGElement>) => {
    const point = pointIn(event.currentTarget, event)
    const dot = dotAt(point)
    if (disabled || dot < 0) return
    event.currentTarget.setPointerCapture(event.pointerId)
    clearTimeout(clearing.current)
    drawn.current = [dot]
    show(drawn.current, point)
  }
  const move = (event: PointerEvent<SVGSVGElement>) => {
    if (!drawn.current) return
    // A fast finger can cross a dot between two events, so the positions in between count too.
    const steps = event.nativeEvent.getCoalescedEvents?.() ?? []
    for (const step of [...steps, event]) {
      const dot = dotAt(pointIn(event.currentTarget, step))
      if (dot >= 0 && !drawn.current.includes(dot)) drawn.current = [...drawn.current, dot]
    }
    show(drawn.current, pointIn(event.currentTarget, event))
  }
  const finish = () => {
    if (!drawn.current) return
    const pattern = drawn.current.join('-')
    drawn.current = undefined
    clearing.current = setTimeout(() => show([]), SHOWN_MS)
    onComplete(pattern)
  }
  const cancel = () => {
    drawn.current = undefined
    show([])
  }

  const line = [...dots.map((dot) => DOTS[dot]!), ...(finger ? [finger] : [])]
  return (
    <svg
      role="img"
      aria-label="图形密码"
      viewBox={`0 0 ${GRID_SIZE} ${GRID_SIZE}`}
      width={GRID_SIZE}
      height={GRID_SIZE}
      onPointerDown={start}
      onPointerMove={move}
      onPointerUp={finish}
      onPointerCancel={cancel}
      className={cn(
        'block touch-none select-none',
        hasError ? 'text-destructive' : 'text-primary',
        disabled && 'opacity-50',
      )}
    >
      {dots.length > 1 && (
        <polyline
          points={line.map(({ x, y }) => `${x},${y}`).join(' ')}
          className="fill-none stroke-current opacity-65"
          strokeWidth={4}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      )}
      {DOTS.map(({ x, y }, dot) => {
        const isVisited = dots.includes(dot)
        const ink = isVisited || hasError ? 'fill-current' : 'fill-foreground'
        return (
          <g key={dot} className={ink}>
            <circle cx={x} cy={y} r={22} opacity={isVisited ? 0.18 : 0.07} />
            <circle cx={x} cy={y} r={7} opacity={isVisited ? 1 : 0.35} />
          </g>
        )
      })}
    </svg>
  )
}

function pointIn(grid: SVGSVGElement, { clientX, clientY }: { clientX: number; clientY: number }): Point {
  const { left, top, width, height } = grid.getBoundingClientRect()
  return { x: ((clientX - left) / width) * GRID_SIZE, y: ((clientY - top) / height) * GRID_SIZE }
}
