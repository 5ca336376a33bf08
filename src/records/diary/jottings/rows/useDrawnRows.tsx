import { startTransition, useLayoutEffect, useState, type ReactNode } from 'react'
import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import type { ChatMessage } from '@/chat/engine/types'
import { lastPart, type DrawnPart } from './drawnPart'
import { DrawnRows } from './DrawnRows'

/** Rows come and go before the first one drawn, so it is known by its key. */
interface Span {
  first?: string
  start: number
  /** Without it up to the end, however the list grows. */
  count?: number
}

function partOf(keys: readonly string[], { first, start, count = Infinity }: Span): DrawnPart {
  const total = keys.length
  if (first === undefined) return lastPart(total)
  const at = keys.indexOf(first)
  const from = at < 0 ? Math.max(0, Math.min(start, total - 1)) : at
  return { start: from, end: Math.min(total, from + count), total }
}

/** The part of a long list that is drawn: what is read, and some screens around it. */
export function useDrawnRows<T extends ChatMessage>(rows: readonly T[], onTop: () => void) {
  const [span, setSpan] = useState<Span>({ start: 0 })
  const [drawing] = useState(() => new DrawnRows())
  const keys = rows.map(rowKeyOf)
  const part = partOf(keys, span)
  useLayoutEffect(() => {
    const draw = ({ start, end, total }: DrawnPart) =>
      setSpan({ first: keys[start], start, count: end < total ? end - start : undefined })
    const drawSoon = (next: DrawnPart) => startTransition(() => draw(next))
    drawing.settle(part, { draw, drawSoon, onTop, indexOf: (id) => rows.findIndex((row) => row.id === id) })
  })
  return {
    drawn: rows.slice(part.start, part.end),
    /** To stand behind the last row. */
    tail: (<span hidden ref={drawing.attach} />) as ReactNode,
    show: (id: string, edge?: 'top') => drawing.show(id, edge),
    showEnd: () => drawing.showEnd(),
  }
}
