import { useEffect, useMemo, useRef, useState } from 'react'
import { cn } from '@/ui/cn'
import { SandboxedFrame } from './SandboxedFrame'
import { sandboxPage } from './sandboxPage'

/**
 * If the container is wider than this, the page gets a minimum height and can be scrolled. Otherwise the page would be
 * squeezed in a window that is wide but not high.
 */
const WIDE_FROM_PX = 480
const SANDBOX = 'allow-scripts allow-modals'

interface WebPageFrameProps {
  title: string
  html: string
  /** A new key mounts a new frame, so that the page's scripts start again. */
  frameKey?: number
  className?: string
}

/** A generated page with its scripts. They can't reach the app's storage or session, and can't open other websites. */
export function WebPageFrame({ title, html, frameKey = 0, className }: WebPageFrameProps) {
  const container = useRef<HTMLDivElement>(null)
  const [isWide, setWide] = useState(false)
  const [shown, setShown] = useState<{ html: string; frameKey: number }>()
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setWide((entry?.contentRect.width ?? 0) > WIDE_FROM_PX))
    observer.observe(container.current!)
    return () => observer.disconnect()
  }, [])
  const sandboxed = useMemo(() => sandboxPage(html, SANDBOX), [html])
  const isShown = shown?.html === html && shown.frameKey === frameKey
  return (
    <div
      ref={container}
      className={cn('h-full min-h-0 w-full flex-1 overflow-x-hidden overflow-y-auto overscroll-contain', className)}
    >
      <SandboxedFrame
        key={frameKey}
        title={title}
        page={sandboxed}
        sandbox={SANDBOX}
        onLoad={() => setShown({ html, frameKey })}
        className={cn('block size-full border-0 bg-white', isWide && 'min-h-225', !isShown && 'invisible')}
      />
    </div>
  )
}
