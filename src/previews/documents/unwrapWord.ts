/**
 * The renderer passes over whatever stands inside some marks of Word. Their content is put in their place before the
 * document is drawn.
 */
const PARTS = /^word\/(document|header|footer|footnotes|endnotes|styles)\d*\.xml$/
/** To read a long document takes long: it is done only for these, or for a second section. */
const MARKED =
  /<(w:(sdt|fldSimple|bdo|dir|customXml|ruby|moveTo|ptab|style)|v:group|[\w-]+:AlternateContent)\b|<w:sectPr\b[^]*<w:sectPr\b/

/** Names the readings above characters, which Word calls 拼音指南, for `writeReadings`. */
const READING = 'reading-above'

/** Gives the bytes for the renderer. */
export async function unwrapWord(blob: Blob): Promise<Uint8Array> {
  const { default: JSZip } = await import('jszip')
  const zip = await JSZip.loadAsync(await blob.arrayBuffer())
  for (const part of zip.file(PARTS)) {
    // Where the pages of the last print ended: the renderer would end its own there.
    const text = (await part.async('text')).replace(/<w:lastRenderedPageBreak *\/>/g, '')
    // Some web pages save themselves as Word, whole in one foreign piece. An empty page would pass for the document.
    if (text.includes('<w:altChunk') && !/<w:t( [^>]*)?>[^<]/.test(text)) throw new Error('The text is a web page')
    zip.file(part.name, MARKED.test(text) ? unwrap(text) : text)
  }
  return zip.generateAsync({ type: 'uint8array' })
}

function unwrap(text: string): string {
  const page = new DOMParser().parseFromString(text, 'application/xml')
  const all = (name: string) => [...page.getElementsByTagName(name)]
  // Around a row or a cell: the fields of a form.
  for (const field of all('w:sdt')) replaceBy(field, child(field, 'w:sdtContent'))
  for (const name of ['w:fldSimple', 'w:bdo', 'w:dir', 'w:customXml', 'w:moveTo', 'v:group'])
    for (const mark of all(name)) replaceBy(mark, mark)
  // By its name alone: Word for Mac has a prefix of its own for it.
  for (const choice of all('*').filter(({ localName }) => localName === 'AlternateContent')) {
    const versions = [...choice.children]
    if (choice.parentElement?.tagName !== 'w:r')
      replaceBy(choice, versions.find(({ localName }) => localName === 'Fallback') ?? versions[0])
  }
  for (const tab of all('w:ptab')) tab.replaceWith(make(tab, 'w:tab'))
  for (const ruby of all('w:ruby')) {
    const readings = [...(child(ruby, 'w:rt')?.children ?? [])]
    readings.forEach(markReading)
    // One run: the reading stands above what comes just before it.
    const [base, ...others] = child(ruby, 'w:rubyBase')?.children ?? []
    base?.append(...others.flatMap((run) => [...run.children].filter(({ tagName }) => tagName !== 'w:rPr')))
    ruby.parentElement?.replaceWith(...(base ? [base] : []), ...readings)
  }
  // Without a name its type size, of 1 px for a hidden mark, goes to every paragraph.
  for (const style of all('w:style')) if (!style.hasAttribute('w:styleId')) style.remove()
  breakPages(page)
  return new XMLSerializer().serializeToString(page)
}

/** Columns begin a section within a page, other sections a page. One without a header has that of the one before it. */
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

function markReading(run: Element): void {
  const look = child(run, 'w:rPr') ?? make(run, 'w:rPr')
  const style = make(run, 'w:rStyle')
  style.setAttributeNS(run.namespaceURI, 'w:val', READING)
  child(look, 'w:rStyle')?.remove()
  look.prepend(style)
  run.prepend(look)
}

/** Sets the readings of a drawn document above what they are of. */
export function writeReadings(page: HTMLElement): void {
  for (const reading of page.querySelectorAll(`.docx_${READING}`)) {
    const base = reading.previousSibling
    if (!base) continue
    const ruby = page.ownerDocument.createElement('ruby')
    const above = page.ownerDocument.createElement('rt')
    base.replaceWith(ruby)
    above.append(reading)
    ruby.append(base, above)
  }
}
