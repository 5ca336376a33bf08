/** More is no line that came out longer than meant, but one that was to run out of the slide. */
const MOST_SHRINKING = 0.8
const MARGIN_PX = 4

type Measure = (text: string, font: string) => number

/**
 * The renderer breaks lines by the letters of the slide's own font. Where that is missing, another one may be wider and
 * leave the slide: such a line gets smaller letters. `svg` never enters the page, for a stranger wrote it.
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
    const share = Math.min(...shares.filter((each) => each > MOST_SHRINKING))
    if (share >= 1) continue
    hasChanged = true
    // All its lines, or one would look like a note below the others.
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

/** A line begins where a part says at which `x`. */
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

/** Of the text's own zero on the slide; none for a text that is turned. */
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
