import { isSafeLinkHref } from '@/core/navigation/safeLinks'

/** The allowed elements: shapes and texts, and the HTML elements that some kinds of diagrams have in their labels. */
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
 * Sanitises a drawing, which is inserted into the page as markup although its text may come from a stranger. Only
 * shapes, texts and web links remain: a form in a label, for example, could send a password to someone else.
 */
export function cleanDrawing(svg: string): string {
  // The browser neither loads nor runs anything inside a `template` element.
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
