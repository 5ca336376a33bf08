import { useEffect, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useDocumentZoom } from '../zoom/documentZoomContext'
import { drawSlide, type Presentation } from './loadPresentation'

const RESIZE_DELAY_MS = 120
/** A slide counts as the current one when its top is at most this far below the top of the viewport. */
const LEAD_PX = 48
/**
 * How many slides stay drawn, because phones have memory for only some dozens of canvases. Others are drawn again when
 * they come back into view.
 */
const MAX_DRAWN = 24

/** All slides in a column; each is drawn when it comes into view. */
export function PptxSlideList({ slides }: { slides: Presentation }) {
  const list = useRef<HTMLDivElement>(null)
  const [current, setCurrent] = useState(1)
  const { viewport } = useDocumentZoom()

  useEffect(() => {
    const boxes = [...list.current!.querySelectorAll<HTMLElement>('[data-slide]')]
    const inView = new Set<HTMLElement>()
    /** The drawn slides, in the order in which they were drawn. */
    const drawn = new Set<HTMLElement>()
    let hasEnded = false
    let timer: ReturnType<typeof setTimeout> | undefined
    // Resolves when all slides requested so far are drawn. The renderer can only draw one at a time, so the next slide
    // waits for this.
    let last = Promise.resolve()

    const draw = async (box: HTMLElement) => {
      const width = box.clientWidth
      if (hasEnded || width < 1 || !inView.has(box) || box.dataset.drawnWidth === String(width)) return
      const page = Number(box.dataset.slide)
      box.dataset.drawnWidth = String(width)
      try {
        const canvas = await drawSlide(slides, page, width)
        if (hasEnded) return
        box.replaceChildren(canvas)
        drawn.delete(box)
        drawn.add(box)
        const oldest = [...drawn].find((each) => !inView.has(each))
        if (oldest && drawn.size > MAX_DRAWN) {
          drawn.delete(oldest)
          oldest.replaceChildren()
          delete oldest.dataset.drawnWidth
        }
      } catch (failure) {
        appLogger.error('[FileMessage] pptx page render failed', { page, error: failureText(failure) })
      }
    }
    const drawAll = () => {
      for (const box of inView) last = last.then(() => draw(box))
    }
    const near = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries)
          if (isIntersecting) inView.add(target as HTMLElement)
          else inView.delete(target as HTMLElement)
        drawAll()
      },
      { root: viewport },
    )
    boxes.forEach((box) => near.observe(box))
    const sizes = new ResizeObserver(() => {
      clearTimeout(timer)
      timer = setTimeout(drawAll, RESIZE_DELAY_MS)
    })
    sizes.observe(list.current!)

    const findCurrent = () => {
      const edge = (viewport?.getBoundingClientRect().top ?? 0) + LEAD_PX
      const passed = boxes.filter((box) => box.getBoundingClientRect().top <= edge)
      setCurrent(Math.max(1, passed.length))
    }
    viewport?.addEventListener('scroll', findCurrent, { passive: true })
    return () => {
      hasEnded = true
      clearTimeout(timer)
      near.disconnect()
      sizes.disconnect()
      viewport?.removeEventListener('scroll', findCurrent)
    }
  }, [slides, viewport])

  return (
    <>
      <div ref={list} className="grid gap-4">
        {Array.from({ length: slides.count }, (_, at) => (
          <div
            key={at}
            data-slide={at}
            style={{ aspectRatio: slides.shape }}
            className="w-full overflow-hidden rounded-inner bg-fill"
          />
        ))}
      </div>
      <p
        data-surface="overlay"
        className="sticky bottom-3 mt-3 w-fit rounded-full px-2.5 py-1 text-xs tabular-nums"
        aria-label={`第 ${current} 页，共 ${slides.count} 页`}
      >
        {current} / {slides.count}
      </p>
    </>
  )
}
