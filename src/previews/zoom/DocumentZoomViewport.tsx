import { useEffect, useRef, useState, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { DocumentZoom } from './DocumentZoom'
import { DocumentZoomContext } from './documentZoomContext'
import { DocumentZoomToolbar } from './DocumentZoomToolbar'

interface DocumentZoomViewportProps {
  children: ReactNode
  /** A new key resets the zoom to 100 % and scrolls to the top. */
  resetKey: string
  className?: string
  padding?: number
  showToolbar?: boolean
  onClick?: () => void
}

/** A scrolling frame in which a document can be zoomed: with two fingers, with Ctrl and the wheel, or with buttons. */
export function DocumentZoomViewport(props: DocumentZoomViewportProps) {
  const { children, resetKey, className, padding = 16, showToolbar = true, onClick } = props
  const [viewport, setViewport] = useState<HTMLDivElement | null>(null)
  const sizer = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)
  const [zoom, setZoom] = useState<DocumentZoom>()
  const [scale, setScale] = useState(1)

  useEffect(() => {
    if (!viewport) return undefined
    const made = new DocumentZoom(viewport, sizer.current!, content.current!, padding)
    const stopListening = made.subscribe(() => setScale(made.scale))
    const stop = made.start()
    setZoom(made)
    return () => {
      stopListening()
      stop()
    }
  }, [viewport, padding])
  useEffect(() => zoom?.reset(), [zoom, resetKey])

  return (
    <DocumentZoomContext value={{ scale, viewport }}>
      <div className={cn('relative flex min-h-0 flex-1 flex-col', className)} onClick={onClick}>
        <div
          ref={setViewport}
          // Focusable, so that the keyboard can scroll it.
          tabIndex={0}
          role="group"
          aria-label="文件内容"
          className="min-h-0 flex-1 touch-pan-x touch-pan-y overflow-auto overscroll-contain [overflow-anchor:none]"
        >
          <div ref={sizer} style={{ padding }} className="box-border min-h-full">
            <div ref={content} className="origin-top-left">
              {children}
            </div>
          </div>
        </div>
        {zoom && showToolbar && <DocumentZoomToolbar scale={scale} onStep={zoom.step} onReset={zoom.reset} />}
      </div>
    </DocumentZoomContext>
  )
}
