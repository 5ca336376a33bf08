import { createContext, useContext } from 'react'
import type { FileKind } from '@/media/files/fileKinds'

interface DocumentZoomState {
  /** 1 is the document's own size. */
  scale: number
  /** What scrolls; null outside of any zoomed frame. */
  viewport: HTMLElement | null
}

/** How large the document is shown, for those who draw it sharper. */
export const DocumentZoomContext = createContext<DocumentZoomState>({ scale: 1, viewport: null })

export const useDocumentZoom = (): DocumentZoomState => useContext(DocumentZoomContext)

const ZOOMABLE: ReadonlySet<FileKind> = new Set(['pdf', 'docx', 'xlsx', 'text', 'code', 'markdown', 'ppt', 'pptx'])

export const isZoomableKind = (kind: FileKind): boolean => ZOOMABLE.has(kind)
