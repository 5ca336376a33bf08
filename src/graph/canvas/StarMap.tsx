/*
 * Lays out the stars for the measured size of a frame and shows their canvas over a starfield,
 * with a spinner or a text on top. The width starts at 0, is measured after mounting, and then
 * determines the height and the grid of the nodes. The canvas waits until the width is known. If a
 * graph is present while `isLoading` is set, its stars and the spinner are visible together.
 */
import { useLayoutEffect, useMemo, useRef, useState, type ReactNode } from 'react'
import type { GraphVisualization } from '@/services/GraphApi'
import { Spinner } from '@/ui/page/Spinner'
import { GraphStarfield } from '../backdrop/GraphStarfield'
import { gridLayoutByType } from './forces'
import { GraphCanvas } from './GraphCanvas'
import type { GraphInput } from './GraphScene'

interface StarMapProps extends Omit<GraphInput, 'nodes' | 'edges'> {
  graph: GraphVisualization | undefined
  isLoading: boolean
  /** The text if there are no stars. */
  empty: string
  /** Calculates the height of the map from its width. */
  heightOf: (width: number, isNarrow: boolean) => number
  label: string
}

const NARROW = 768

/** The graph on a dark background, whatever the theme of the page. */
export function StarMap({ graph, isLoading, empty, heightOf, label, ...input }: StarMapProps) {
  const frame = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(0)
  // A layout effect runs before the browser paints, so the first render with width 0 isn't seen.
  // The new height triggers the observer again, but setting the same width changes nothing, which
  // ends the loop. The frame must be part of every render, because `measure` reads the ref without
  // a check.
  useLayoutEffect(() => {
    const measure = () => setWidth(frame.current!.clientWidth)
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(frame.current!)
    return () => sizes.disconnect()
  }, [])
  const height = heightOf(width, window.innerWidth < NARROW)
  // With a new list at each render, the background would jump.
  const nodes = useMemo(() => gridLayoutByType(graph?.nodes ?? [], width, height), [graph, width, height])
  const cover = (content: ReactNode) => (
    <div className="pointer-events-none absolute inset-0 grid place-items-center px-6 text-center text-sm text-muted-foreground">
      {content}
    </div>
  )
  return (
    <div data-palette-preview="dark" className="overflow-hidden rounded-card border border-border bg-background">
      <div ref={frame} className="relative" style={{ height }} role="group" aria-label={label}>
        <GraphStarfield />
        {graph && nodes.length > 0 && width > 0 && (
          <GraphCanvas {...input} width={width} height={Math.round(height)} nodes={nodes} edges={graph.edges} />
        )}
        {isLoading && cover(<Spinner className="size-6" />)}
        {graph && !graph.nodes.length && !isLoading && cover(empty)}
      </div>
    </div>
  )
}
