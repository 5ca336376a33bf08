import { createContext, useContext } from 'react'
import type { FileKind } from '@/media/files/fileKinds'

interface DocumentZoomState {
  /** 1 is the document's own size. */
  scale: number
  /** The element that scrolls; null outside of a `DocumentZoomViewport`. */
  viewport: HTMLElement | null
}

/** Tells previews how far the user has zoomed in. A PDF, for example, is then rendered again in a higher resolution. */
export const DocumentZoomContext = createContext<DocumentZoomState>({ scale: 1, viewport: null })

export const useDocumentZoom = (): DocumentZoomState => useContext(DocumentZoomContext)

const ZOOMABLE: ReadonlySet<FileKind> = new Set(['pdf', 'docx', 'xlsx', 'text', 'code', 'markdown', 'ppt', 'pptx'])

export const isZoomableKind = (kind: FileKind): boolean => ZOOMABLE.has(kind)
