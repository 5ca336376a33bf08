import { startTransition, useLayoutEffect, useState, type ReactNode } from 'react'
import { firstRange, lastRange, type RowRange } from './rowRange'
import { VirtualRows } from './VirtualRows'

/** The rendered rows. The first one is identified by its key, because rows before it can be added or removed. */
interface Span {
  first?: string
  start: number
  /** If undefined, all rows up to the end are rendered, also when the list grows. */
  count?: number
}

function partOf(keys: readonly string[], { first, start, count = Infinity }: Span, opensAt: 'start' | 'end'): RowRange {
  const total = keys.length
  if (first === undefined) return opensAt === 'start' ? firstRange(total) : lastRange(total)
  const at = keys.indexOf(first)
  const from = at < 0 ? Math.max(0, Math.min(start, total - 1)) : at
  return { start: from, end: Math.min(total, from + count), total }
}

interface VirtualRowsOptions<T> {
  /** A key that doesn't change while the row is in the list. */
  keyOf: (row: T) => string
  /** The id that is passed to `show`. */
  idOf: (row: T) => string
  /** The attribute of the row's element that holds this id. */
  idAttribute?: `data-${string}`
  opensAt?: 'start' | 'end'
  /** Called when the first row of the whole list comes into view. */
  onTop?: () => void
}

/** Virtualises a long list: renders only the rows in the viewport and a few screens around it. */
export function useVirtualRows<T>(rows: readonly T[], options: VirtualRowsOptions<T>) {
  const { keyOf, idOf, idAttribute = 'data-row-id', opensAt = 'end', onTop = () => undefined } = options
  const [span, setSpan] = useState<Span>({ start: 0 })
  const [drawing] = useState(() => new VirtualRows(idAttribute, opensAt === 'end'))
  const keys = rows.map(keyOf)
  const part = partOf(keys, span, opensAt)
  useLayoutEffect(() => {
    const draw = ({ start, end, total }: RowRange) =>
      setSpan({ first: keys[start], start, count: end < total ? end - start : undefined })
    const drawSoon = (next: RowRange) => startTransition(() => draw(next))
    drawing.settle(part, { draw, drawSoon, onTop, indexOf: (id) => rows.findIndex((row) => idOf(row) === id) })
  })
  return {
    drawn: rows.slice(part.start, part.end),
    /** Has to be rendered after the last row. */
    tail: (<span hidden ref={drawing.attach} />) as ReactNode,
    show: (id: string, edge?: 'top') => drawing.show(id, edge),
    showEnd: () => drawing.showEnd(),
  }
}
