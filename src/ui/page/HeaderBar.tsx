import { useEffect, useRef, useState, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { PageOfflineStrip } from './PageOfflineStrip'

interface HeaderBarProps {
  /**
   * If true, the header takes up space at the top of the page and sticks there. Otherwise it covers the top of the
   * page.
   */
  sticky: boolean
  hasOfflineStrip?: boolean
  className?: string
  children: ReactNode
}

/** The bar that contains a page's header. */
export function HeaderBar({ sticky, hasOfflineStrip = false, className, children }: HeaderBarProps) {
  const [isContentBelow, setIsContentBelow] = useState(false)
  return (
    <>
      {sticky && <TopOfPage onLeave={setIsContentBelow} />}
      <header
        data-surface="chrome"
        data-keep-clear
        data-sticky={sticky || undefined}
        className={cn(
          'peer/header top-0 z-header shrink-0 border-b pt-safe-top transition-colors',
          sticky ? 'sticky' : 'fixed inset-x-0',
          sticky && !isContentBelow && 'border-transparent in-data-content-below:border-(--surface-chrome-border)',
          className,
        )}
      >
        {children}
        {sticky && hasOfflineStrip && <PageOfflineStrip />}
      </header>
    </>
  )
}

/** Detects whether the page has been scrolled. Only then the header shows its lower border. */
function TopOfPage({ onLeave }: { onLeave: (left: boolean) => void }) {
  const mark = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const observer = new IntersectionObserver(([entry]) => {
      // A hidden page stays mounted but has no size. The observer then reports that the mark isn't visible, although
      // the page may not have been scrolled.
      if (entry?.boundingClientRect.width) onLeave(!entry.isIntersecting)
    })
    observer.observe(mark.current!)
    return () => observer.disconnect()
  }, [onLeave])
  return <div ref={mark} aria-hidden="true" className="-mb-px h-px shrink-0" />
}
