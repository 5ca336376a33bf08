/** The files in a Word document that contain text or styles. */
const PARTS = /^word\/(document|header|footer|footnotes|endnotes|styles)\d*\.xml$/
/** Parsing a long document takes long, so it is only done if there is one of these elements, or a second section. */
const MARKED =
  /<(w:(sdt|fldSimple|bdo|dir|customXml|ruby|moveTo|ptab|style)|v:group|[\w-]+:AlternateContent)\b|<w:sectPr\b[^]*<w:sectPr\b/

/** The style by which `writePhoneticGuides` finds phonetic guides above characters (拼音指南 in Word). */
const PHONETIC_GUIDE = 'reading-above'

/**
 * The renderer ignores some Word elements and everything inside them. Returns a copy of the document with the content
 * in place of these elements.
 */
export async function unwrapWord(blob: Blob): Promise<Uint8Array> {
  const { default: JSZip } = await import('jszip')
  const zip = await JSZip.loadAsync(await blob.arrayBuffer())
  for (const part of zip.file(PARTS)) {
    // Removes the marks of where pages ended when Word last laid out the document. The renderer would begin a new page
    // at each of them.
    const text = (await part.async('text')).replace(/<w:lastRenderedPageBreak *\/>/g, '')
    // Some Word files only embed a web page. The renderer would show them as an empty document.
    if (text.includes('<w:altChunk') && !/<w:t( [^>]*)?>[^<]/.test(text)) throw new Error('The text is a web page')
    zip.file(part.name, MARKED.test(text) ? unwrap(text) : text)
  }
  return zip.generateAsync({ type: 'uint8array' })
}

function unwrap(text: string): string {
  const page = new DOMParser().parseFromString(text, 'application/xml')
  const all = (name: string) => [...page.getElementsByTagName(name)]
  // Replaces form fields by their content, which may be a whole row of a table.
  for (const field of all('w:sdt')) replaceBy(field, child(field, 'w:sdtContent'))
  for (const name of ['w:fldSimple', 'w:bdo', 'w:dir', 'w:customXml', 'w:moveTo', 'v:group'])
    for (const mark of all(name)) replaceBy(mark, mark)
  // Searches for the name without its prefix, because Word for Mac uses a different prefix.
  for (const choice of all('*').filter(({ localName }) => localName === 'AlternateContent')) {
    const versions = [...choice.children]
    if (choice.parentElement?.tagName !== 'w:r')
      replaceBy(choice, versions.find(({ localName }) => localName === 'Fallback') ?? versions[0])
  }
  for (const tab of all('w:ptab')) tab.replaceWith(make(tab, 'w:tab'))
  for (const ruby of all('w:ruby')) {
    const readings = [...(child(ruby, 'w:rt')?.children ?? [])]
    readings.forEach(markPhoneticGuide)
    // Joins the characters below a phonetic guide into one element. Otherwise the guide would only stand above the last
    // of them.
    const [base, ...others] = child(ruby, 'w:rubyBase')?.children ?? []
    base?.append(...others.flatMap((run) => [...run.children].filter(({ tagName }) => tagName !== 'w:rPr')))
    ruby.parentElement?.replaceWith(...(base ? [base] : []), ...readings)
  }
  // Removes styles without an id. The renderer would apply them to every paragraph: a font size of 1 px that was meant
  // for one hidden mark would then make all text unreadable.
  for (const style of all('w:style')) if (!style.hasAttribute('w:styleId')) style.remove()
  breakPages(page)
  return new XMLSerializer().serializeToString(page)
}

/**
 * Begins a new page for each section, except for a continuous one, such as text in columns. A section without a header
 * gets the header of the previous one.
 */
function breakPages(page: Document): void {
  const sections = [...page.getElementsByTagName('w:sectPr')].filter((each) => each.closest('sectPrChange') === null)
  sections.slice(1).forEach((section, at) => {
    const before = sections[at]!
    section.prepend(...inherited(before, section))
    if (child(section, 'w:type')?.getAttribute('w:val') === 'continuous') return
    const end = make(section, 'w:r')
    const mark = make(section, 'w:br')
    mark.setAttributeNS(section.namespaceURI, 'w:type', 'page')
    end.append(mark)
    before.parentElement?.parentElement?.append(end)
  })
}

const inherited = (before: Element, section: Element) =>
  [...before.children]
    .filter(({ tagName }) => /^w:(header|footer)Reference$/.test(tagName))
    .filter((one) => ![...section.children].some((own) => kindOf(own) === kindOf(one)))
    .map((one) => one.cloneNode())

const kindOf = (reference: Element) => reference.tagName + reference.getAttribute('w:type')

const child = (element: Element, name: string) => [...element.children].find(({ tagName }) => tagName === name)

const replaceBy = (mark: Element, holder: Element | undefined) => mark.replaceWith(...(holder?.children ?? []))

const make = (beside: Element, name: string) => beside.ownerDocument.createElementNS(beside.namespaceURI, name)

function markPhoneticGuide(run: Element): void {
  const look = child(run, 'w:rPr') ?? make(run, 'w:rPr')
  const style = make(run, 'w:rStyle')
  style.setAttributeNS(run.namespaceURI, 'w:val', PHONETIC_GUIDE)
  child(look, 'w:rStyle')?.remove()
  look.prepend(style)
  run.prepend(look)
}

/** Puts phonetic guides above their characters in the rendered document. */
export function writePhoneticGuides(page: HTMLElement): void {
  for (const reading of page.querySelectorAll(`.docx_${PHONETIC_GUIDE}`)) {
    const base = reading.previousSibling
    if (!base) continue
    const ruby = page.ownerDocument.createElement('ruby')
    const above = page.ownerDocument.createElement('rt')
    base.replaceWith(ruby)
    above.append(reading)
    ruby.append(base, above)
  }
}
