import { isSafeLinkHref } from '@/core/navigation/safeLinks'

/** Shapes and words, and what a label is made of in the kinds of diagram that write theirs as HTML. */
const HARMLESS = new Set(
  (
    'svg g defs symbol use marker clippath mask pattern lineargradient radialgradient stop filter ' +
    'fedropshadow fegaussianblur feoffset feflood fecomposite femerge femergenode feblend fecolormatrix ' +
    'path rect circle ellipse line polyline polygon text tspan textpath title desc style a switch foreignobject ' +
    'div span p br b i em strong code'
  ).split(' '),
)

const loadsSomething = (style: string): boolean => /@import|url\((?!\s*["']?#)|image-set|\\/i.test(style)

/**
 * A drawing made from foreign text comes into the page as markup. Only shapes, words and links
 * to the web pass: a form in a label could send a typed password to a stranger.
 */
export function cleanDrawing(svg: string): string {
  // Nothing in a template is loaded or run.
  const template = document.createElement('template')
  template.innerHTML = svg
  for (const element of template.content.querySelectorAll('*')) {
    const name = element.localName.toLowerCase()
    if (!HARMLESS.has(name)) {
      element.remove()
      continue
    }
    if (name === 'style' && loadsSomething(element.textContent ?? '')) element.remove()
    for (const attribute of Array.from(element.attributes)) {
      const isLink = /(^|:)href$/i.test(attribute.name)
      const isAllowed = isLink
        ? attribute.value.startsWith('#') || (name === 'a' && isSafeLinkHref(attribute.value))
        : !loadsSomething(attribute.value)
      if (!isAllowed || /^on|^src|^action|^formaction/i.test(attribute.name)) element.removeAttribute(attribute.name)
    }
    if (name !== 'a') continue
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
  return template.innerHTML
}
