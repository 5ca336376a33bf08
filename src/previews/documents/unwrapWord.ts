/**
 * The renderer passes over whatever stands inside some marks of Word. Their content is put in their place before the
 * document is drawn.
 */
const PARTS = /^word\/(document|header|footer|footnotes|endnotes|styles)\d*\.xml$/
const MARKED = /<(w:(sdt|fldSimple|ruby|moveTo|ptab|style)|v:group|mc:AlternateContent)\b/

/** Names the readings above characters, which Word calls 拼音指南, for `writeReadings`. */
const READING = 'reading-above'

/** Gives the bytes for the renderer. */
export async function unwrapWord(blob: Blob): Promise<Uint8Array> {
  const { default: JSZip } = await import('jszip')
  const zip = await JSZip.loadAsync(await blob.arrayBuffer())
  for (const part of zip.file(PARTS)) {
    const text = await part.async('text')
    if (!MARKED.test(text)) continue
    const page = new DOMParser().parseFromString(text, 'application/xml')
    unwrap(page)
    zip.file(part.name, new XMLSerializer().serializeToString(page))
  }
  return zip.generateAsync({ type: 'uint8array' })
}

function unwrap(page: Document): void {
  const all = (name: string) => [...page.getElementsByTagName(name)]
  // Around a row or a cell: the fields of a form.
  for (const field of all('w:sdt')) replaceBy(field, child(field, 'w:sdtContent'))
  for (const mark of [...all('w:fldSimple'), ...all('w:moveTo'), ...all('v:group')]) replaceBy(mark, mark)
  for (const choice of all('mc:AlternateContent'))
    if (choice.parentElement?.tagName !== 'w:r')
      replaceBy(choice, child(choice, 'mc:Fallback') ?? child(choice, 'mc:Choice'))
  for (const tab of all('w:ptab')) tab.replaceWith(make(tab, 'w:tab'))
  for (const ruby of all('w:ruby')) {
    const readings = [...(child(ruby, 'w:rt')?.children ?? [])]
    readings.forEach(markReading)
    ruby.parentElement?.replaceWith(...(child(ruby, 'w:rubyBase')?.children ?? []), ...readings)
  }
  // Without a name its type size, of 1 px for a hidden mark, goes to every paragraph.
  for (const style of all('w:style')) if (!style.hasAttribute('w:styleId')) style.remove()
}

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
