import { createContext, useContext } from 'react'
import type { FileKind } from '@/media/files/fileKinds'

interface DocumentZoomState {
  /** 1 is the document's own size. */
  scale: number
  /** The element that scrolls; null outside of a `DocumentZoomViewport`. */
  viewport: HTMLElement | null
}

/** The zoom of the document, for renderers that draw it again in a higher resolution. */
export const DocumentZoomContext = createContext<DocumentZoomState>({ scale: 1, viewport: null })

export const useDocumentZoom = (): DocumentZoomState => useContext(DocumentZoomContext)

const ZOOMABLE: ReadonlySet<FileKind> = new Set(['pdf', 'docx', 'xlsx', 'text', 'code', 'markdown', 'ppt', 'pptx'])

export const isZoomableKind = (kind: FileKind): boolean => ZOOMABLE.has(kind)
