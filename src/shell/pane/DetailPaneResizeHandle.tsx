import { useRef, type KeyboardEvent, type PointerEvent } from 'react'
import { useDetailPaneStore } from './detailPaneStore'
import { defaultPaneWidth } from './paneWidth'

const KEY_STEP = 16

const shellRoot = (): Element | null => document.querySelector('.app-root')

/** The left edge of the pane. The user can drag it or move it with the arrow keys. */
export function DetailPaneResizeHandle() {
  const width = useDetailPaneStore((state) => state.width)
  const start = useRef<{ x: number; width: number } | null>(null)
  const { resizeWidth, setWidth } = useDetailPaneStore.getState()

  const begin = (event: PointerEvent<HTMLDivElement>) => {
    start.current = { x: event.clientX, width }
    event.currentTarget.setPointerCapture(event.pointerId)
    shellRoot()?.setAttribute('data-pane-resizing', '')
  }
  const move = ({ clientX }: PointerEvent) => {
    if (start.current) resizeWidth(start.current.width + start.current.x - clientX, window.innerWidth)
  }
  const end = () => {
    start.current = null
    shellRoot()?.removeAttribute('data-pane-resizing')
  }
  const handleKey = (event: KeyboardEvent) => {
    const step = { ArrowLeft: KEY_STEP, ArrowRight: -KEY_STEP }[event.key]
    if (!step) return
    event.preventDefault()
    resizeWidth(width + step, window.innerWidth)
  }
  return (
    <div
      role="separator"
      aria-orientation="vertical"
      aria-label="调整详情面板宽度"
      aria-valuenow={width}
      tabIndex={0}
      className="absolute inset-y-0 -left-1 z-header w-2 cursor-col-resize touch-none hover:bg-primary-soft focus-visible:bg-primary-soft"
      onPointerDown={begin}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
      onKeyDown={handleKey}
      onDoubleClick={() => setWidth(defaultPaneWidth(window.innerWidth), window.innerWidth)}
    />
  )
}
