import { useEffect, useState, type ReactNode } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { ArchiveTooLarge } from '@/media/files/readZipEntry'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'
import { useDocumentZoom } from '../zoom/documentZoomContext'
import { loadPresentation, PPT_FAILED, type Presentation } from './loadPresentation'
import { PptxLandscapeView } from './PptxLandscapeView'
import { PptxSlideList } from './PptxSlideList'

interface PptxPreviewProps {
  blob: Blob
  landscape?: boolean
  tooLargeNotice?: ReactNode
}

/**
 * Shows one slide at a time in landscape mode and in wide windows. Otherwise, and always in a preview that can be
 * zoomed, it shows all slides in a column.
 */
export function PptxPreview({ blob, landscape = false, tooLargeNotice }: PptxPreviewProps) {
  const [slides, setSlides] = useState<Presentation>()
  const [failure, setFailure] = useState<unknown>()
  const isNarrow = useIsMobile()
  const isInsideZoom = useDocumentZoom().viewport !== null
  useEffect(() => {
    let isCurrent = true
    loadPresentation(blob).then(
      (loaded) => isCurrent && setSlides(loaded),
      (reason: unknown) => {
        if (!isCurrent) return
        appLogger.error('[FileMessage] pptx preview failed', { error: failureText(reason) })
        setFailure(reason)
      },
    )
    return () => {
      isCurrent = false
    }
  }, [blob])

  if (failure instanceof ArchiveTooLarge) return tooLargeNotice
  if (failure) return <PreviewFailed text={PPT_FAILED} />
  if (!slides) return <PreviewSpinner text="正在解析 PPT，文件较大可能需要几秒…" />
  return (landscape || !isNarrow) && !isInsideZoom ? (
    <PptxLandscapeView slides={slides} />
  ) : (
    <PptxSlideList slides={slides} />
  )
}
