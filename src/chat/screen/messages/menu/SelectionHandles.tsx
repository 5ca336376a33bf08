import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type PointerEvent } from 'react'
import { createPortal } from 'react-dom'
import { clamp } from '@/core/clamp'
import { cn } from '@/ui/cn'
import { useMenuState } from '@/ui/menus/useMenuState'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { closeOnEscape, stopTouchPropagation, moveInWindow, overlayRoot } from './messageOverlay'
import { caretAt, isOperated, linesOf, ownRangeIn, showRange, type Point } from './textSelection'

type Edge = 'start' | 'end'

interface Handle extends Point {
  top: number
  isVisible: boolean
}

interface HandlesLayout {
  start: Handle
  end: Handle
  copy: Point
}

interface SelectionHandlesProps {
  /** The text element that contains the selection. */
  written: HTMLElement
  onDismiss: () => void
  onCopy: () => void
}

/** The two handles that change a text selection, and the button that copies it. */
export function SelectionHandles({ written, onDismiss, onCopy }: SelectionHandlesProps) {
  const layer = useRef<HTMLDivElement>(null)
  const [layout, setLayout] = useState(() => layOut(written))
  const [dragged, setDragged] = useState<Edge>()
  /** The distance from the finger to the dragged end of the selection. */
  const grip = useRef<Point>({ x: 0, y: 0 })

  const follow = useEffectEvent(() => {
    if (ownRangeIn(written)) setLayout(layOut(written))
    else onDismiss()
  })
  const dismiss = () => {
    getSelection()?.removeAllRanges()
    onDismiss()
  }
  const { closer } = useMenuState({ open: true, onOpenChange: dismiss })
  const press = useEffectEvent(({ target }: Event) => {
    if (!written.contains(target as Node) && !layer.current?.contains(target as Node)) dismiss()
  })
  // Puts the layer at the window's origin, because the handles and the button are positioned in window coordinates.
  useLayoutEffect(() => moveInWindow(layer.current!, { x: 0, y: 0 }))
  useEffect(() => stopTouchPropagation(layer.current!), [])
  const leave = useEffectEvent(dismiss)
  useEffect(() => closeOnEscape(layer.current!, () => leave()), [])
  useEffect(() => {
    let frame = 0
    const soon = () => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(() => follow())
    }
    const down = (event: Event) => press(event)
    document.addEventListener('selectionchange', soon)
    document.addEventListener('pointerdown', down, true)
    window.addEventListener('scroll', soon, true)
    window.addEventListener('resize', soon)
    return () => {
      cancelAnimationFrame(frame)
      document.removeEventListener('selectionchange', soon)
      document.removeEventListener('pointerdown', down, true)
      window.removeEventListener('scroll', soon, true)
      window.removeEventListener('resize', soon)
    }
  }, [])

  const begin = (edge: Edge, event: PointerEvent) => {
    if (dragged || !layout) return
    event.preventDefault()
    event.currentTarget.setPointerCapture(event.pointerId)
    grip.current = { x: layout[edge].x - event.clientX, y: layout[edge].y - event.clientY }
    setDragged(edge)
  }
  const drag = ({ clientX, clientY }: PointerEvent) => {
    if (dragged) moveEdge(written, dragged, { x: clientX + grip.current.x, y: clientY + grip.current.y })
  }
  const drop = () => setDragged(undefined)
  return createPortal(
    <div ref={layer} className="fixed z-sheet" data-message-text-selection="" {...{ [NO_PANEL_SWIPE_ATTR]: '' }}>
      {closer}
      {(['start', 'end'] as const).map((edge) => {
        if (!layout) return null
        const { x, top, isVisible } = layout[edge]
        if (!isVisible && dragged !== edge) return null
        return (
          <span
            key={edge}
            data-selection-handle={edge}
            className={cn(
              'absolute size-4 touch-none bg-primary after:absolute after:-inset-3.5',
              edge === 'start' ? '-translate-x-full rounded-full rounded-tr-none' : 'rounded-full rounded-tl-none',
            )}
            style={{ left: x, top }}
            onPointerDown={(event) => begin(edge, event)}
            onPointerMove={drag}
            onPointerUp={drop}
            onPointerCancel={drop}
            onLostPointerCapture={drop}
          />
        )
      })}
      {layout && !dragged && (
        <button
          type="button"
          data-surface="raised"
          className="ui-control absolute h-9 -translate-x-1/2 rounded-full bg-popover px-4 text-sm whitespace-nowrap after:absolute after:-inset-1"
          style={{ left: layout.copy.x, top: layout.copy.y }}
          // Keeps a press from taking the focus, which would end the selection.
          onPointerDown={(event) => event.preventDefault()}
          onMouseDown={(event) => event.preventDefault()}
          onClick={onCopy}
        >
          复制
        </button>
      )}
    </div>,
    overlayRoot(written, 'message-text-selection').root,
  )
}

/** The positions of the handles and the button; undefined while the selection is scrolled out of view. */
function layOut(written: HTMLElement): HandlesLayout | undefined {
  const range = ownRangeIn(written)
  const lines = range ? linesOf(range) : []
  const isSeen = ({ top, bottom }: DOMRect) => bottom > 0 && top < innerHeight
  const seen = lines.find(isSeen)
  if (!seen) return undefined
  const [first, last] = [lines[0]!, lines[lines.length - 1]!]
  const handle = (line: DOMRect, x: number): Handle => ({
    x: clamp(x, 3, innerWidth - 3),
    y: (line.top + line.bottom) / 2,
    top: line.bottom - 2,
    isVisible: isSeen(line),
  })
  const middle = (seen.top + seen.bottom) / 2
  const row = lines.filter(({ top, bottom }) => top <= middle && bottom >= middle)
  const center = (Math.min(...row.map(({ left }) => left)) + Math.max(...row.map(({ right }) => right))) / 2
  const above = seen.top - 44
  return {
    start: handle(first, first.left),
    end: handle(last, last.right),
    copy: {
      x: clamp(center, 40, innerWidth - 40),
      y: above >= headerBottom(written) + 4 ? above : Math.min(last.bottom + 24, innerHeight - 44),
    },
  }
}

function headerBottom(written: HTMLElement): number {
  const style = getComputedStyle(written)
  const pixels = (name: string) => parseFloat(style.getPropertyValue(name)) || 0
  return pixels('--header-height') + pixels('--safe-area-top')
}

function moveEdge(written: HTMLElement, edge: Edge, to: Point): void {
  const range = ownRangeIn(written)
  const caret = caretAt(to)
  if (!range || !caret || !written.contains(caret.node) || isOperated(caret.node)) return
  const next = range.cloneRange()
  if (edge === 'start') next.setStart(caret.node, caret.offset)
  else next.setEnd(caret.node, caret.offset)
  // If one handle is dragged past the other, the selection would be empty, so it stays as it is.
  if (!next.collapsed) showRange(next, written)
}
