import { Minus, Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cn } from '@/ui/cn'
import { ZOOM_MAX_SCALE } from './zoomScale'

const SHOWN_MS = 3000

interface DocumentZoomToolbarProps {
  scale: number
  onStep: (direction: number) => void
  onReset: () => void
}

/** Appears when the user zooms into the document, and disappears some seconds after the last change of the zoom. */
export function DocumentZoomToolbar({ scale, onStep, onReset }: DocumentZoomToolbarProps) {
  const [last, setLast] = useState({ scale, isOver: true })
  if (last.scale !== scale) setLast({ scale, isOver: false })
  useEffect(() => {
    const timer = setTimeout(() => setLast({ scale, isOver: true }), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [scale])
  const isVisible = scale > 1 && !last.isOver
  const button = 'grid size-control min-w-touch place-items-center hover:bg-fill disabled:text-muted-foreground'
  return (
    <div
      role="toolbar"
      aria-label="文档缩放"
      inert={!isVisible}
      data-surface="overlay"
      onClick={(event) => event.stopPropagation()}
      className={cn(
        'absolute right-[calc(.75rem+var(--safe-area-right,0px))] bottom-[calc(.75rem+var(--safe-area-bottom))] flex touch-none items-center overflow-hidden rounded-full text-sm transition-opacity duration-fast',
        !isVisible && 'opacity-0',
      )}
    >
      <button
        type="button"
        aria-label="缩小文档"
        title="缩小"
        disabled={scale <= 1}
        onClick={() => onStep(-1)}
        className={button}
      >
        <Minus size={18} aria-hidden />
      </button>
      <button
        type="button"
        aria-label="重置缩放"
        title={scale === 1 ? '当前为原始比例' : '恢复 100%（原始比例）'}
        onClick={onReset}
        className={cn(button, 'w-14 font-semibold tabular-nums')}
      >
        {Math.round(scale * 100)}%
      </button>
      <button
        type="button"
        aria-label="放大文档"
        title="放大"
        disabled={scale >= ZOOM_MAX_SCALE}
        onClick={() => onStep(1)}
        className={button}
      >
        <Plus size={18} aria-hidden />
      </button>
    </div>
  )
}
