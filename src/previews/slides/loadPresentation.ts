import type { PptxSourceModel } from '@pptx-glimpse/document'
import { checkOfficeFile } from '../documents/checkOfficeFile'
import { fillShapes } from './fillShapes'
import { fitLines } from './fitLines'
import { fixSlides } from './fixSlides'
import { joinDiagrams } from './joinDiagrams'
import { writeInheritedColours } from './writeInheritedColours'

export interface Presentation {
  source: PptxSourceModel
  count: number
  /** The width of a slide divided by its height. */
  shape: number
}

export const PPT_FAILED = 'PPT 预览失败，请下载后查看'

const DEFAULT_SHAPE = 16 / 9

export async function loadPresentation(blob: Blob): Promise<Presentation> {
  await checkOfficeFile(blob)
  const { readPptx } = await import('@pptx-glimpse/document')
  const source = joinDiagrams(readPptx(await writeInheritedColours(blob)))
  // A file in "Strict Open XML" is read as one without slides, so it can't be shown.
  if (!source.slides.length) throw new Error('No slides')
  fillShapes(source)
  fixSlides(source)
  const { width = 0, height = 0 } = source.presentation.slideSize ?? {}
  return { source, count: source.slides.length, shape: width > 0 && height > 0 ? width / height : DEFAULT_SHAPE }
}

export async function slideAsSvg({ source }: Presentation, index: number): Promise<string> {
  const { renderPptxSourceModelToSvg } = await import('pptx-glimpse')
  const { slides } = await renderPptxSourceModelToSvg(source, { slides: [index + 1], textOutput: 'text' })
  return slides[0]!.svg
}

/** Without this style a line in a scaled group turns the whole slide black. */
const LINE_STYLE = '<style>*{vector-effect:non-scaling-stroke}</style>'
const THINNEST = 0.5

/** Scales the slide to a width in pixels. `LINE_STYLE` excludes line widths, so they are scaled separately. */
function fitTo(width: number, svg: string): string {
  const [start, left, own, height] = /<svg\b([^>]*) width="([\d.]+)" height="([\d.]+)">/.exec(svg)!
  const factor = width / Number(own)
  const size = `width="${width}" height="${Number(height) * factor}"`
  return svg
    .replace(/ stroke-(width|dasharray)="([^"]+)"/g, (_, name: string, lengths: string) => {
      const fitting = lengths.replace(/[\d.]+/g, (length) => String(Math.max(THINNEST, Number(length) * factor)))
      return ` stroke-${name}="${fitting}"`
    })
    .replace(start, `<svg${left} ${size}>${LINE_STYLE}`)
}

/** Draws a slide at a width in CSS pixels. It is loaded as an image, so a stranger's scripts can't run. */
export async function drawSlide(slides: Presentation, index: number, width: number): Promise<HTMLCanvasElement> {
  const svg = fitTo(width * devicePixelRatio, fitLines(await slideAsSvg(slides, index)))
  const url = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
  try {
    const picture = new Image()
    picture.src = url
    await picture.decode()
    return toCanvas(picture, width, width / slides.shape)
  } finally {
    URL.revokeObjectURL(url)
  }
}

function toCanvas(picture: HTMLImageElement, width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(width * devicePixelRatio)
  canvas.height = Math.round(height * devicePixelRatio)
  canvas.style.width = `${Math.round(width)}px`
  canvas.style.height = `${Math.round(height)}px`
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}
