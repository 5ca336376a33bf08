import { startTransition, useEffect, useRef, useState, type ReactNode } from 'react'
import { watchNearness } from '../layout/nearScroller'

interface WhenNearProps {
  /** Width by height, as long as it has not been drawn. */
  expectedShape: number
  /** It stands at the top of the list, and is there at once. */
  isFirst?: boolean
  /** Takes the width, where it is known. */
  children: (width?: number) => ReactNode
}

/** A part of a long list that is drawn near the view. Elsewhere it only keeps its height. */
export function WhenNear({ expectedShape, isFirst = false, children }: WhenNearProps) {
  const box = useRef<HTMLDivElement>(null)
  const [isNear, setIsNear] = useState(isFirst)
  const [width, setWidth] = useState<number>()
  const [shape, setShape] = useState<number>()
  useEffect(
    () =>
      watchNearness(box.current!, '1200px', (isInReach) => {
        const { offsetWidth, offsetHeight, childElementCount } = box.current!
        // A page that is out of sight has no size, and comes back as it was.
        if (!offsetHeight && !isInReach) return
        // Several come at once under a fast finger: in one task they would stop it.
        startTransition(() => {
          setWidth(offsetWidth || undefined)
          if (!isInReach && childElementCount) setShape(offsetWidth / offsetHeight)
          setIsNear(isInReach)
        })
      }),
    [],
  )
  return (
    <div ref={box} className="w-full" style={isNear ? undefined : { aspectRatio: shape ?? expectedShape }}>
      {isNear && children(width)}
    </div>
  )
}
