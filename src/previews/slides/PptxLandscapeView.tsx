import { useEffect, useRef, useState, type TouchEvent } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'
import { PreviewFailed } from '../frame/PreviewNotices'
import { drawSlide, PPT_FAILED, type Presentation } from './loadPresentation'

const SWIPE_PX = 50

/** One slide at a time, as large as the screen allows. */
export function PptxLandscapeView({ slides }: { slides: Presentation }) {
  const [index, setIndex] = useState(0)
  const { area, state } = useSlide(slides, index)
  const { count } = slides
  const canTurn = (step: number) => index + step >= 0 && index + step < count
  const turn = (step: number) => canTurn(step) && setIndex(index + step)
  const swipe = useSwipe(canTurn, turn)

  if (state === 'error') return <PreviewFailed text={PPT_FAILED} />
  return (
    <div className="flex h-full min-h-[60vh] grow flex-col bg-black text-white" data-palette-preview data-theme="dark">
      <div className="relative min-h-0 flex-1 touch-pan-y" {...swipe}>
        <div ref={area} className="absolute inset-0 grid place-items-center overflow-hidden" />
        {state === 'loading' && <Spinner className="absolute inset-0 m-auto" />}
      </div>
      <div
        // A tap on the document shows or hides the exit bar. Turning a page must not.
        onClick={(event) => event.stopPropagation()}
        className="flex items-center gap-3 px-4 pt-2 pb-[calc(var(--safe-area-bottom)+.625rem)] text-sm"
      >
        <span className="tabular-nums">{count ? `${index + 1} / ${count}` : '- / -'}</span>
        <span className="grow text-xs text-muted-foreground">{count > 1 && '左右滑动或点击翻页'}</span>
        <Button variant="secondary" size="sm" disabled={!canTurn(-1)} onClick={() => turn(-1)}>
          上一页
        </Button>
        <Button variant="secondary" size="sm" disabled={!canTurn(1)} onClick={() => turn(1)}>
          下一页
        </Button>
      </div>
    </div>
  )
}

/** Draws the slide into its area, and again when the area changes its size. */
function useSlide(slides: Presentation, index: number) {
  const area = useRef<HTMLDivElement>(null)
  const [shown, setShown] = useState<{ index: number; state: 'ready' | 'error' }>()
  useEffect(() => {
    const place = area.current
    if (!place) return undefined
    let latest = 0
    const draw = async () => {
      const own = (latest += 1)
      const { clientWidth, clientHeight } = place
      const width = Math.max(1, Math.min(clientWidth, clientHeight * slides.shape))
      try {
        const canvas = await drawSlide(slides, index, width)
        if (own !== latest) return
        place.replaceChildren(canvas)
        setShown({ index, state: 'ready' })
      } catch (failure) {
        appLogger.error('[FileMessage] pptx landscape render failed', { page: index, error: failureText(failure) })
        // If the slide can't be drawn again after a change of size, its earlier picture stays.
        if (own === latest && own === 1) setShown({ index, state: 'error' })
      }
    }
    const sizes = new ResizeObserver(() => void draw())
    sizes.observe(place)
    return () => {
      latest = -1
      sizes.disconnect()
    }
  }, [slides, index])
  return { area, state: shown?.index === index ? shown.state : 'loading' }
}

function useSwipe(canTurn: (step: number) => boolean, turn: (step: number) => void) {
  const start = useRef<{ x: number; y: number } | null>(null)
  return {
    onTouchStart: ({ touches }: TouchEvent) => {
      const touch = touches[0]
      start.current = touch ? { x: touch.clientX, y: touch.clientY } : null
    },
    onTouchMove: ({ touches }: TouchEvent) => {
      const touch = touches[0]
      if (!start.current || !touch) return
      const x = touch.clientX - start.current.x
      const y = touch.clientY - start.current.y
      const step = x < 0 ? 1 : -1
      if (Math.abs(y) > 1.2 * Math.abs(x) || (x !== 0 && !canTurn(step))) start.current = null
      else if (Math.abs(x) > SWIPE_PX) {
        start.current = null
        turn(step)
      }
    },
    onTouchEnd: () => {
      start.current = null
    },
  }
}
