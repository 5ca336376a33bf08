import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { gentleScroll } from '@/ui/layout/reducedMotion'

const SCROLL_STEP = 464

/** Pictures and films side by side. A mouse, which cannot swipe, gets a button at each end that hides more. */
export function MediaStrip({ className, children }: { className?: string; children: ReactNode }) {
  const strip = useRef<HTMLDivElement>(null)
  const [edges, setEdges] = useState({ canGoBack: false, canGoOn: false })

  useEffect(() => {
    const element = strip.current!
    const measure = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element
      setEdges({ canGoBack: scrollLeft > 4, canGoOn: scrollWidth - clientWidth - scrollLeft > 4 })
    }
    const observer = new ResizeObserver(measure)
    // Its items too: they take their width when they have loaded.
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
        {children}
      </div>
      {edges.canGoBack && <StripButton label="向左滚动" side="left-2" icon={ChevronLeft} onClick={() => scroll(-1)} />}
      {edges.canGoOn && <StripButton label="向右滚动" side="right-2" icon={ChevronRight} onClick={() => scroll(1)} />}
    </div>
  )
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
    data-surface="overlay"
    className={cn('absolute top-1/2 flex size-9 -translate-y-1/2 items-center justify-center rounded-full', side)}
    onClick={(event) => {
      event.stopPropagation()
      onClick()
    }}
  >
    <Icon size={20} />
  </button>
)
