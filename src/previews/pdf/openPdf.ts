import type { PDFDocumentLoadingTask } from 'pdfjs-dist'
// oxlint-disable-next-line import/default -- the bundler gives the file's address
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'
import { CDN_BASE_URL } from '@/core/platform/cdnHost'

/** The legacy build has polyfills for older web views. The worker is from the same package, so the versions match. */
export async function openPdf(blob: Blob): Promise<PDFDocumentLoadingTask> {
  const { getDocument, GlobalWorkerOptions } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  GlobalWorkerOptions.workerSrc = workerUrl
  return getDocument({
    data: await blob.arrayBuffer(),
    cMapUrl: `${CDN_BASE_URL}/cmaps/`,
    cMapPacked: true,
    standardFontDataUrl: `${CDN_BASE_URL}/standard_fonts/`,
    wasmUrl: `${CDN_BASE_URL}/wasm/`,
  })
}
