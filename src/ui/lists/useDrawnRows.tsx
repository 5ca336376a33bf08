import { startTransition, useLayoutEffect, useState, type ReactNode } from 'react'
import { firstPart, lastPart, type DrawnPart } from './drawnPart'
import { DrawnRows } from './DrawnRows'

/** Rows come and go before the first one drawn, so it is known by its key. */
interface Span {
  first?: string
  start: number
  /** Without it up to the end, however the list grows. */
  count?: number
}

function partOf(
  keys: readonly string[],
  { first, start, count = Infinity }: Span,
  opensAt: 'start' | 'end',
): DrawnPart {
  const total = keys.length
  if (first === undefined) return opensAt === 'start' ? firstPart(total) : lastPart(total)
  const at = keys.indexOf(first)
  const from = at < 0 ? Math.max(0, Math.min(start, total - 1)) : at
  return { start: from, end: Math.min(total, from + count), total }
}

interface DrawnRowsOptions<T> {
  /** Stays the same while the row is in the list. */
  keyOf: (row: T) => string
  /** By which a row is asked for. */
  idOf: (row: T) => string
  /** Where the row's element has that id. */
  idAttribute?: `data-${string}`
  opensAt?: 'start' | 'end'
  /** The first row of all comes into view. */
  onTop?: () => void
}

/** The part of a long list that is drawn: what is read, and some screens around it. */
export function useDrawnRows<T>(rows: readonly T[], options: DrawnRowsOptions<T>) {
  const { keyOf, idOf, idAttribute = 'data-row-id', opensAt = 'end', onTop = () => undefined } = options
  const [span, setSpan] = useState<Span>({ start: 0 })
  const [drawing] = useState(() => new DrawnRows(idAttribute, opensAt === 'end'))
  const keys = rows.map(keyOf)
  const part = partOf(keys, span, opensAt)
  useLayoutEffect(() => {
    const draw = ({ start, end, total }: DrawnPart) =>
      setSpan({ first: keys[start], start, count: end < total ? end - start : undefined })
    const drawSoon = (next: DrawnPart) => startTransition(() => draw(next))
    drawing.settle(part, { draw, drawSoon, onTop, indexOf: (id) => rows.findIndex((row) => idOf(row) === id) })
  })
  return {
    drawn: rows.slice(part.start, part.end),
    /** To stand behind the last row. */
    tail: (<span hidden ref={drawing.attach} />) as ReactNode,
    show: (id: string, edge?: 'top') => drawing.show(id, edge),
    showEnd: () => drawing.showEnd(),
  }
}
