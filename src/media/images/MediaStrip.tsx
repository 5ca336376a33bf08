import { ChevronLeft, ChevronRight } from 'lucide-react'
import { createContext, useContext, useEffect, useRef, useState, type ReactNode, type RefObject } from 'react'
import { cn } from '@/ui/cn'
import { watchNearness } from '@/ui/layout/nearScroller'
import { gentleScroll } from '@/ui/layout/reducedMotion'

const SCROLL_STEP = 464
const NEAR_PAGE_MARGIN = '600px'

/** The strip's element once it is near the viewport, null before that. */
const NearStrip = createContext<HTMLElement | null>(null)

/** Pictures and videos in a row that scrolls sideways, with buttons for users who can't swipe. */
export function MediaStrip({ className, children }: { className?: string; children: ReactNode }) {
  const strip = useRef<HTMLDivElement>(null)
  const [edges, setEdges] = useState({ canGoBack: false, canGoOn: false })
  const [near, setNear] = useState<HTMLElement | null>(null)
  const [thumb, setThumb] = useState({ width: 1, start: 0 })

  useEffect(() => watchNearness(strip.current!, NEAR_PAGE_MARGIN, (isNear) => isNear && setNear(strip.current)), [])

  useEffect(() => {
    const element = strip.current!
    const measure = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element
      setEdges({ canGoBack: scrollLeft > 4, canGoOn: scrollWidth - clientWidth - scrollLeft > 4 })
      setThumb({ width: Math.min(1, clientWidth / (scrollWidth || 1)), start: scrollLeft / (scrollWidth || 1) })
    }
    const observer = new ResizeObserver(measure)
    // The items are observed too, because their width changes when they load.
    for (const each of [element, ...element.children]) observer.observe(each)
    element.addEventListener('scroll', measure, { passive: true })
    return () => {
      observer.disconnect()
      element.removeEventListener('scroll', measure)
    }
  }, [children])

  const scroll = (direction: number) =>
    strip.current!.scrollBy({ left: direction * SCROLL_STEP, behavior: gentleScroll() })
  return (
    <div className={cn('relative max-w-full', className)}>
      <div
        ref={strip}
        className="flex [scrollbar-width:none] gap-3 overflow-x-auto overflow-y-hidden rounded-card [&::-webkit-scrollbar]:hidden"
      >
        <NearStrip value={near}>{children}</NearStrip>
      </div>
      {thumb.width < 1 && (
        <span aria-hidden className="mx-auto mt-2 block h-1 w-12 overflow-hidden rounded-full bg-fill">
          <span
            className="block h-full rounded-full bg-muted-foreground"
            style={{ width: `${thumb.width * 100}%`, marginLeft: `${thumb.start * 100}%` }}
          />
        </span>
      )}
      {edges.canGoBack && <StripButton label="向左滚动" side="left-2" icon={ChevronLeft} onClick={() => scroll(-1)} />}
      {edges.canGoOn && <StripButton label="向右滚动" side="right-2" icon={ChevronRight} onClick={() => scroll(1)} />}
    </div>
  )
}

/** True once the item has been near the visible part of the strip, so that a hundred pictures don't load at once. */
export function useNearInStrip(item: RefObject<HTMLElement | null>, width: number): boolean {
  const strip = useContext(NearStrip)
  const [isNear, setNear] = useState(typeof IntersectionObserver === 'undefined')
  const margin = Math.max(120, width)
  useEffect(() => {
    if (!strip || isNear) return undefined
    const observer = new IntersectionObserver((entries) => entries.at(-1)!.isIntersecting && setNear(true), {
      root: strip,
      rootMargin: `0px ${margin}px`,
    })
    observer.observe(item.current!)
    return () => observer.disconnect()
  }, [strip, isNear, item, margin])
  return isNear
}

interface StripButtonProps {
  label: string
  side: string
  icon: typeof ChevronLeft
  onClick: () => void
}

const StripButton = ({ label, side, icon: Icon, onClick }: StripButtonProps) => (
  <button
    type="button"
    aria-label={label}
    className={cn(
      'absolute top-24 flex size-9 -translate-y-1/2 items-center justify-center rounded-full bg-black/50 text-white',
      side,
    )}
    onClick={(event) => {
      event.stopPropagation()
      onClick()
    }}
  >
    <Icon size={20} />
  </button>
)
