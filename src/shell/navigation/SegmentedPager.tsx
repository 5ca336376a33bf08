import { memo, useEffect, useState, type CSSProperties, type ReactNode } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { cn } from '@/ui/cn'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useSwipePanels } from '@/ui/page/useSwipePanels'
import { useSegmentArrowKeys } from './useSegmentArrowKeys'

interface SegmentedPagerProps {
  index: number
  count: number
  onIndexChange: (index: number) => void
  /** Keep it the same between renders: each pane is produced once for each function. */
  renderPane: (index: number) => ReactNode
  gestureEnabled?: boolean
  keyboardEnabled?: boolean
  className?: string
  testId?: string
}

interface Slide {
  from: number
  to: number
}

interface View {
  index: number
  /** Panes stay once they were seen. */
  mounted: number[]
  slide?: Slide
  swipedTo?: number
}

/** The stylesheet's slide, with time to spare for a busy phone. */
const SLIDE_LIMIT_MS = 420

/** The segments of a page side by side. Those that were seen stay as they are; only the current one works. */
export function SegmentedPager(props: SegmentedPagerProps) {
  const {
    index,
    count,
    onIndexChange,
    renderPane,
    gestureEnabled = true,
    className,
    testId = 'segmented-pager',
  } = props
  const { mode, hasFinePointer } = useLayoutMode()
  const isPc = isPcLayoutMode(mode)
  const isTouch = !isPc && !hasFinePointer
  const [container, setContainer] = useState<HTMLElement | null>(null)
  const [view, setView] = useState<View>({ index, mounted: [index] })

  const { offset, isDragging } = useSwipePanels({
    container,
    panel: index,
    panelCount: count,
    enabled: gestureEnabled && isTouch,
    onChange: (next) => {
      setView((current) => ({ ...current, swipedTo: next }))
      onIndexChange(next)
    },
  })
  useSegmentArrowKeys({ index, count, onIndexChange, enabled: props.keyboardEnabled ?? isPc })

  const pulledIn = isDragging ? index - Math.sign(offset) : index
  const next = followIndex(view, { index, wanted: [index, pulledIn], canSlide: isTouch && !isDragging })
  if (next !== view) setView(next)

  const { slide } = view
  // The user may hide segments in the settings while this page rests.
  const mounted = view.mounted.filter((pane) => pane >= 0 && pane < count)
  const endSlide = () => setView((current) => ({ ...current, slide: undefined }))
  useEffect(() => {
    if (!slide) return
    const timer = setTimeout(() => setView((current) => ({ ...current, slide: undefined })), SLIDE_LIMIT_MS)
    return () => clearTimeout(timer)
  }, [slide])
  const shift = Math.round(offset)

  return (
    <div
      ref={setContainer}
      data-testid={testId}
      data-dragging={isTouch && isDragging}
      className={cn('relative overflow-hidden', className)}
    >
      {mounted.map((pane) => {
        const isCurrent = pane === index
        return (
          <div
            key={pane}
            data-pane={pane}
            data-active={isCurrent}
            aria-hidden={!isCurrent}
            inert={!isCurrent}
            onAnimationEnd={(event) => event.target === event.currentTarget && endSlide()}
            className={cn(
              'absolute inset-0 overflow-auto',
              isCurrent ? 'z-[1]' : 'pointer-events-none',
              !isTouch && !isCurrent && 'invisible',
              slideClass(slide, pane),
            )}
            style={
              isTouch
                ? {
                    // What a moved pane has fixed lies in the pane, which begins beside the sidebar already.
                    ...({ '--sidebar-w': '0px', '--pane-w': '0px' } as CSSProperties),
                    transform: `translateX(${shift ? `calc(${(pane - index) * 100}% + ${shift}px)` : `${(pane - index) * 100}%`})`,
                    transition: isDragging ? 'none' : 'transform var(--duration-slide) var(--ease-out)',
                  }
                : undefined
            }
          >
            <PageActivityProvider active={isCurrent} kind="segment">
              <Pane index={pane} render={renderPane} />
            </PageActivityProvider>
          </div>
        )
      })}
    </div>
  )
}

function followIndex(view: View, now: { index: number; wanted: number[]; canSlide: boolean }): View {
  const { index, wanted, canSlide } = now
  const mounted = [...new Set([...view.mounted, ...wanted])].sort((a, b) => a - b)
  if (view.index !== index) {
    // A swipe has moved the panes there already.
    const slide = canSlide && view.swipedTo !== index ? { from: view.index, to: index } : undefined
    return { index, mounted, slide }
  }
  const slide = canSlide ? view.slide : undefined
  return mounted.length === view.mounted.length && slide === view.slide ? view : { ...view, mounted, slide }
}

const Pane = memo(({ index, render }: { index: number; render: (index: number) => ReactNode }) => render(index))

function slideClass(slide: Slide | undefined, pane: number): string | undefined {
  if (!slide) return undefined
  const isForward = slide.to > slide.from
  if (pane === slide.from) return isForward ? 'seg-slide-out-left' : 'seg-slide-out-right'
  if (pane === slide.to) return isForward ? 'seg-slide-in-right' : 'seg-slide-in-left'
  return undefined
}
