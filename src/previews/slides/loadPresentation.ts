import type { PPTXViewer } from 'pptxviewjs'
import { checkOfficeFile } from '../documents/checkOfficeFile'

export interface Presentation {
  viewer: PPTXViewer
  count: number
  /** Width over height. */
  shape: number
}

export const PPT_FAILED = 'PPT 预览失败，请下载后查看'

const DEFAULT_SHAPE = 16 / 9

/** The renderer tells the size of its slides only on the inside. */
function shapeOf(viewer: PPTXViewer): number {
  try {
    const { processor } = viewer as unknown as {
      processor: { getSlideDimensions: () => { cx: number; cy: number } }
    }
    const { cx, cy } = processor.getSlideDimensions()
    return cx > 0 && cy > 0 ? cx / cy : DEFAULT_SHAPE
  } catch {
    return DEFAULT_SHAPE
  }
}

export async function loadPresentation(blob: Blob): Promise<Presentation> {
  await checkOfficeFile(blob)
  const { PPTXViewer } = await import('pptxviewjs')
  const viewer = new PPTXViewer({ canvas: document.createElement('canvas'), slideSizeMode: 'fit' })
  await viewer.loadFile(await blob.arrayBuffer())
  return { viewer, count: viewer.getSlideCount() || 0, shape: shapeOf(viewer) }
}

/** Draws a slide at the given width in CSS pixels. */
export async function drawSlide(slides: Presentation, index: number, width: number): Promise<HTMLCanvasElement> {
  const canvas = document.createElement('canvas')
  canvas.style.width = `${Math.round(width)}px`
  canvas.style.height = `${Math.round(width / slides.shape)}px`
  await slides.viewer.renderSlide(index, canvas)
  return canvas
}
