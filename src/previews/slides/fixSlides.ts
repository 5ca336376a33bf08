import type { PptxSourceModel } from '@pptx-glimpse/document'
import { readableSymbol } from '../documents/officeSymbols'

/** The length of a point in the unit that presentations use (EMU). */
const POINT = 12_700
const HAIRLINE = POINT / 4
/** A row that is lower than this has no room for text. Its height in the file can't be right, so it is estimated. */
const MIN_ROW_HEIGHT = 8 * POINT
const MARGINS = { across: 14.4 * POINT, down: 7.2 * POINT }
const LINE = 1.2
const RAISED_SIZE = 2 / 3
const DEFAULT_SIZE = 18

interface Run {
  text: string
  properties?: { fontSize?: number }
  /** XML elements that the library keeps, but doesn't interpret. */
  rawSidecars?: readonly { node: { name: string; attributes?: Record<string, string> } }[]
}

interface TextBody {
  paragraphs: readonly { runs: readonly Run[] }[]
}

interface Table {
  columns: readonly { width: number }[]
  rows: readonly {
    height: number
    cells: readonly { textBody?: TextBody; gridSpan: number; rowSpan: number; hMerge: boolean; vMerge: boolean }[]
  }[]
}

/** Any object in the model of a slide, such as a shape, a paragraph or a bullet, with the fields that `fix` reads. */
interface Part extends Partial<Run> {
  kind?: string
  geometry?: { preset?: string }
  textBody?: TextBody
  /** How far letters are raised or lowered. */
  baseline?: number
  fontSize?: number
  outline?: { width?: number }
  transform?: { width?: number; height?: number }
  effects?: unknown
  style?: { effectRef?: unknown }
  bullet?: { char?: string }
  bulletFont?: string
  table?: Table
}

/** Changes what the renderer doesn't support into something that it draws correctly. */
export function fixSlides({ slides, slideLayouts, slideMasters }: PptxSourceModel): void {
  slides.forEach(({ shapes }, at) => {
    for (const shape of shapes)
      if (shape.kind === 'shape' && shape.placeholder?.type === 'sldNum') writeNumber(shape.textBody, at + 1)
  })
  ;[...slides, ...slideLayouts, ...slideMasters].forEach(fix)
}

/** Writes the slide's number into its placeholder. Some programs only store `<number>` there. */
function writeNumber(text: TextBody | undefined, number: number): void {
  for (const run of text?.paragraphs.flatMap(({ runs }) => runs) ?? [])
    run.text = run.text.replace(/<(number|#)>/, String(number))
}

function fix(part: Part): void {
  const { outline, bullet, bulletFont, table, text, rawSidecars } = part
  // A width of 0 means the thinnest visible line, not an invisible one.
  if (outline?.width === 0) outline.width = HAIRLINE
  if (bullet?.char && bulletFont) bullet.char = readableSymbol(bullet.char, bulletFont, '•')
  const symbolFont = rawSidecars?.find(({ node }) => node.name === 'a:sym')?.node.attributes?.typeface
  if (text && symbolFont) part.text = readableSymbol(text, symbolFont, text)
  if (table) estimateRowHeights(table)
  if (part.baseline && part.fontSize) part.fontSize *= RAISED_SIZE
  // The renderer draws arrowheads only for connectors, so lines are turned into connectors.
  if (part.kind === 'shape' && part.geometry?.preset === 'line' && !part.textBody) part.kind = 'connector'
  // With a shadow, the renderer would not draw a horizontal or vertical line at all.
  if (part.kind === 'connector' && !(part.transform?.width && part.transform.height)) {
    delete part.effects
    delete part.style?.effectRef
  }
  for (const each of Object.values(part)) if (typeof each === 'object' && each) fix(each as Part)
}

/** Estimates the height of table rows that have none. The renderer would draw them on top of each other. */
function estimateRowHeights({ columns, rows }: Table): void {
  for (const row of rows) {
    if (row.height >= MIN_ROW_HEIGHT) continue
    const heights = row.cells.map((cell, at) => {
      if (cell.rowSpan > 1 || cell.hMerge || cell.vMerge) return 0
      const width = columns.slice(at, at + cell.gridSpan).reduce((sum, column) => sum + column.width, -MARGINS.across)
      return textHeight(cell.textBody, width)
    })
    row.height = Math.round(Math.max(MIN_ROW_HEIGHT, ...heights))
  }
}

function textHeight(body: TextBody | undefined, width: number): number {
  return (body?.paragraphs ?? []).reduce((height, { runs }) => {
    const size =
      POINT * (Math.max(0, ...runs.map(({ properties }) => properties?.fontSize ?? DEFAULT_SIZE)) || DEFAULT_SIZE)
    const text = runs.map((run) => run.text).join('')
    // Latin letters are half as wide as Chinese ones.
    const letters = text.length - 0.45 * text.replace(/[\u2e80-\uffff]/g, '').length
    // Even a very narrow column has room for one character per line.
    return height + Math.max(1, Math.ceil((letters * size) / Math.max(width, size))) * size * LINE
  }, MARGINS.down)
}
