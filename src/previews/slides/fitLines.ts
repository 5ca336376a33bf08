/**
 * The font size is never reduced below this share of the original size. A line that would need a smaller font is
 * probably meant to run out of the slide.
 */
const MIN_FONT_SHARE = 0.8
const MARGIN_PX = 4

type Measure = (text: string, font: string) => number

/**
 * Reduces the font size of texts that would run out of the slide. The renderer breaks lines for the slide's own font;
 * if that is missing on the device, the replacement may be wider. `svg` is never inserted into the page, because its
 * content may come from a stranger.
 */
export function fitLines(svg: string, measure: Measure = measureText): string {
  const slide = new DOMParser().parseFromString(svg, 'image/svg+xml')
  const right = Number(slide.documentElement.getAttribute('width')) - MARGIN_PX
  let hasChanged = false
  for (const text of slide.getElementsByTagName('text')) {
    const place = placeOf(text)
    if (!place) continue
    const shares = linesOf(text).map((line) => {
      const width = line.reduce((sum, part) => sum + measure(part.textContent, fontOf(part)), 0)
      return roomOf(line[0]!, place, right) / (width * place.scale)
    })
    const share = Math.min(...shares.filter((each) => each > MIN_FONT_SHARE))
    if (share >= 1) continue
    hasChanged = true
    // All lines of a text are reduced equally. Otherwise a single smaller line would look like a note.
    for (const part of text.getElementsByTagName('tspan')) part.setAttribute('font-size', `${sizeOf(part) * share}pt`)
  }
  return hasChanged ? new XMLSerializer().serializeToString(slide) : svg
}

function roomOf(start: Element, { x: zero, scale }: Place, right: number): number {
  const x = zero + Number(start.getAttribute('x')) * scale
  const anchor = start.getAttribute('text-anchor')
  if (anchor === 'end') return x - MARGIN_PX
  return anchor === 'middle' ? 2 * Math.min(x - MARGIN_PX, right - x) : right - x
}

/** Each `tspan` with an `x` begins a new line. */
function linesOf(text: Element): Element[][] {
  const lines: Element[][] = []
  for (const part of text.getElementsByTagName('tspan'))
    if (part.hasAttribute('x')) lines.push([part])
    else lines.at(-1)?.push(part)
  return lines
}

interface Place {
  x: number
  scale: number
}

/** The position and scale of the text's origin on the slide; undefined for a rotated text. */
function placeOf(text: Element): Place | undefined {
  let x = 0
  let scale = 1
  for (let each: Element | null = text; each; each = each.parentElement) {
    const steps = [...(each.getAttribute('transform') ?? '').matchAll(/(\w+)\(([-\d.e]+)/g)]
    for (const [, kind, first] of steps.reverse()) {
      const value = Number(first)
      if (kind === 'translate') x += value
      else if (kind === 'scale' && value > 0) {
        x *= value
        scale *= value
      } else return undefined
    }
  }
  return { x, scale }
}

const DEFAULT_SIZE = 12

const sizeOf = (part: Element) => parseFloat(part.getAttribute('font-size') ?? '') || DEFAULT_SIZE

const fontOf = (part: Element) =>
  [
    part.getAttribute('font-style') ?? '',
    part.getAttribute('font-weight') ?? '',
    `${sizeOf(part)}pt`,
    part.getAttribute('font-family') ?? 'serif',
  ].join(' ')

let pen: CanvasRenderingContext2D | undefined

function measureText(text: string, font: string): number {
  pen ??= document.createElement('canvas').getContext('2d')!
  pen.font = font
  return pen.measureText(text).width
}
