/**
 * A4 at 6 million pixels is as sharp as print; more would only cost memory, of which phones have little for canvases.
 */
const MAX_PIXELS = 6_000_000
const MIN_SCALE = 0.1
/** A smaller difference can't be seen. */
const TOLERANCE = 0.02

interface PageView {
  /** In points. */
  width: number
  height: number
  /** Of its box on the screen, in CSS pixels, before any zoom. */
  displayWidth: number
  zoom: number
  pixelRatio: number
}

/** How large to draw a page so that its pixels meet those of the screen. */
export function pdfTargetScale({ width, height, displayWidth, zoom, pixelRatio }: PageView): number {
  const ratio = Number.isFinite(pixelRatio) && pixelRatio > 0 ? pixelRatio : 1
  const cap = Math.sqrt(MAX_PIXELS / Math.max(1, width * height))
  return Math.max(MIN_SCALE, Math.min((Math.ceil(displayWidth * ratio) / width) * Math.max(1, zoom), cap))
}

export const needsRedraw = (drawn: number, wanted: number): boolean => Math.abs(drawn - wanted) >= TOLERANCE
