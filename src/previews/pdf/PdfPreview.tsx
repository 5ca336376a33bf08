import type { PDFDocumentLoadingTask } from 'pdfjs-dist'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText, isAbortLikeError } from '@/core/log/networkFailures'
import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'
import { useDocumentZoom } from '../zoom/documentZoomContext'
import { openPdf } from './openPdf'
import { PdfPages } from './PdfPages'
import './pdf.css'

/** Shows a PDF as a column of pages, drawn in the resolution of the screen. */
export function PdfPreview({ blob }: { blob: Blob }) {
  const container = useRef<HTMLDivElement>(null)
  const pages = useRef<PdfPages | undefined>(undefined)
  const [state, setState] = useState<'opening' | 'ready' | 'error'>('opening')
  const { scale, viewport } = useDocumentZoom()
  const findScroller = useEffectEvent(() => viewport)

  useEffect(() => {
    let hasEnded = false
    let task: PDFDocumentLoadingTask | undefined
    const open = async () => {
      task = await openPdf(blob)
      if (hasEnded) return
      const shown = new PdfPages(container.current!, findScroller(), await task.promise)
      pages.current = shown
      if (hasEnded) return
      await shown.show(() => !hasEnded && setState('ready'))
    }
    open()
      .catch((failure: unknown) => {
        if (hasEnded || isAbortLikeError(failure)) return
        appLogger.error('[FileMessage] PDF preview failed', { error: failureText(failure) })
        setState('error')
      })
      .finally(() => {
        if (hasEnded) void task?.destroy()
      })
    return () => {
      hasEnded = true
      pages.current?.end()
      pages.current = undefined
      task?.destroy().catch(() => undefined)
    }
  }, [blob])
  useEffect(() => pages.current?.setZoom(scale), [scale, state])

  if (state === 'error') return <PreviewFailed text="PDF 预览失败，请下载后查看" />
  return (
    <>
      {state === 'opening' && <PreviewSpinner />}
      <div ref={container} className="grid gap-3" />
    </>
  )
}
