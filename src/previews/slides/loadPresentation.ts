import type { PPTXViewer } from 'pptxviewjs'
import { checkOfficeFile } from '../documents/checkOfficeFile'
import { joinPieces, markLineEnds } from './chineseLines'

export interface Presentation {
  viewer: PPTXViewer
  count: number
  /** Width over height. */
  shape: number
}

export const PPT_FAILED = 'PPT 预览失败，请下载后查看'

const DEFAULT_SHAPE = 16 / 9

/** What the renderer has only on the inside. */
interface Inside {
  processor: {
    getSlideDimensions: () => { cx: number; cy: number }
    /** The one that draws. */
    processor?: { drawingDocument?: Drawing }
  }
}

interface Drawing {
  calculateStandardLineHeight: (paragraph: ParagraphLook, lines?: readonly TextLine[] | null) => number
  getTextScaleFactor: () => number
  calculateWrappedLines: (paragraph: Paragraph, ...of: unknown[]) => TextLine[]
  drawChart: (...of: unknown[]) => Promise<void>
  /** How much smaller than itself the slide is drawn, among others. */
  coordinateSystem: unknown
  graphics: { coordinateSystem: unknown }
}

interface ParagraphLook {
  /** In points. The renderer places the letters by it. */
  fontSize?: number
  /** In percent. */
  lineHeight?: number
  /** A fixed distance. */
  lineHeightPoints?: number
}

interface Paragraph {
  runs: readonly { text?: string }[]
}

interface TextLine {
  runs: readonly { text: string; runProps?: { fontSize?: number } }[]
}

const inside = (viewer: PPTXViewer) => (viewer as unknown as Inside).processor

function shapeOf(viewer: PPTXViewer): number {
  try {
    const { cx, cy } = inside(viewer).getSlideDimensions()
    return cx > 0 && cy > 0 ? cx / cy : DEFAULT_SHAPE
  } catch {
    return DEFAULT_SHAPE
  }
}

/** One line of type and the air below it. */
const LINE = 1.2

/**
 * The renderer takes the distance of lines from the size that a paragraph inherits, so that two lines of larger type
 * lie over each other. Here it follows the largest letters that are written.
 */
function spaceLinesByTheirType(drawing: Drawing | undefined): void {
  const fixed = drawing?.calculateStandardLineHeight
  if (!fixed) return
  drawing.calculateStandardLineHeight = (paragraph, lines) => {
    const sizes = (lines ?? []).flatMap(({ runs }) => runs.map(({ runProps }) => runProps?.fontSize ?? 0))
    paragraph.fontSize = (Math.max(0, ...sizes) || paragraph.fontSize || 12) * LINE
    if (paragraph.lineHeightPoints) return fixed.call(drawing, paragraph, lines)
    return (paragraph.fontSize * drawing.getTextScaleFactor() * (paragraph.lineHeight || 100)) / 100
  }
}

function breakChineseLines(drawing: Drawing | undefined): void {
  const wrap = drawing?.calculateWrappedLines
  if (!wrap) return
  drawing.calculateWrappedLines = (paragraph, ...of) => {
    const runs = paragraph.runs.map((run) => ({ ...run, text: run.text && markLineEnds(run.text) }))
    const lines = wrap.call(drawing, { ...paragraph, runs }, ...of)
    return lines.map((line) => ({ ...line, runs: joinPieces(line.runs) }))
  }
}

/** The words in a chart would else be as large on a phone as on the slide itself. */
function scaleCharts(drawing: Drawing | undefined): void {
  const draw = drawing?.drawChart
  if (!draw) return
  drawing.drawChart = (...of) => {
    drawing.graphics.coordinateSystem = drawing.coordinateSystem
    return draw.apply(drawing, of)
  }
}

export async function loadPresentation(blob: Blob): Promise<Presentation> {
  await checkOfficeFile(blob)
  const { PPTXViewer } = await import('pptxviewjs')
  const viewer = new PPTXViewer({
    canvas: document.createElement('canvas'),
    slideSizeMode: 'fit',
    // Of its own accord it draws the first slide again, and a chart of the next one lands on that.
    autoChartRerenderDelayMs: 0,
  })
  await viewer.loadFile(await blob.arrayBuffer())
  const drawing = inside(viewer).processor?.drawingDocument
  spaceLinesByTheirType(drawing)
  breakChineseLines(drawing)
  scaleCharts(drawing)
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
