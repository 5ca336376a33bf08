import { useEffect, useRef, useState, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { PageOfflineStrip } from './PageOfflineStrip'

interface HeaderBarProps {
  /** In the page's flow, at its top; otherwise fixed over the page. */
  sticky: boolean
  hasOfflineStrip?: boolean
  className?: string
  children: ReactNode
}

/** The ground of all page headers. */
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

/** At rest a header is one with its page; its hairline comes when content passes below it. */
function TopOfPage({ onLeave }: { onLeave: (left: boolean) => void }) {
  const mark = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const observer = new IntersectionObserver(([entry]) => {
      // Pages that are kept while another one shows have no size, which says nothing about their scrolling.
      if (entry?.boundingClientRect.width) onLeave(!entry.isIntersecting)
    })
    observer.observe(mark.current!)
    return () => observer.disconnect()
  }, [onLeave])
  return <div ref={mark} aria-hidden="true" className="-mb-px h-px shrink-0" />
}
