/** At this limit an A4 page is as sharp as in print. More pixels would only use memory, which phones lack. */
const MAX_PIXELS = 6_000_000
const MIN_SCALE = 0.1
/** A smaller difference in scale can't be seen, so the page isn't drawn again. */
const TOLERANCE = 0.02

interface PageView {
  /** The size of the page in points. */
  width: number
  height: number
  /** The width of the page's box on the screen, in CSS pixels and without zoom. */
  displayWidth: number
  zoom: number
  pixelRatio: number
}

/** The scale at which a drawn page has one pixel for each pixel of the screen, limited by `MAX_PIXELS`. */
export function pdfTargetScale({ width, height, displayWidth, zoom, pixelRatio }: PageView): number {
  const ratio = Number.isFinite(pixelRatio) && pixelRatio > 0 ? pixelRatio : 1
  const cap = Math.sqrt(MAX_PIXELS / Math.max(1, width * height))
  return Math.max(MIN_SCALE, Math.min((Math.ceil(displayWidth * ratio) / width) * Math.max(1, zoom), cap))
}

export const needsRedraw = (drawn: number, wanted: number): boolean => Math.abs(drawn - wanted) >= TOLERANCE
