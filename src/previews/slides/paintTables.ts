/**
 * The colours of most tables stand in a style of the presentation, which the renderer doesn't read. They are written
 * into the cells before it draws. Gives the bytes for the renderer.
 */
export async function paintTables(blob: Blob): Promise<Uint8Array> {
  const { default: JSZip } = await import('jszip')
  const bytes = new Uint8Array(await blob.arrayBuffer())
  const zip = await JSZip.loadAsync(bytes)
  const styles = parse((await zip.file('ppt/tableStyles.xml')?.async('text')) ?? '')
  for (const tint of Array.from(styles.getElementsByTagName('a:tint'))) lighten(tint)
  const byId = new Map(
    [...styles.getElementsByTagName('a:tblStyle')].map((each) => [each.getAttribute('styleId'), each]),
  )
  if (!byId.size) return bytes
  for (const slide of zip.file(/^ppt\/slides\/[^/]+\.xml$/)) {
    const text = await slide.async('text')
    if (!text.includes('<a:tableStyleId>')) continue
    const page = parse(text)
    for (const table of page.getElementsByTagName('a:tbl')) {
      const style = byId.get(table.getElementsByTagName('a:tableStyleId')[0]?.textContent ?? null)
      if (style) paint(table, style)
    }
    zip.file(slide.name, new XMLSerializer().serializeToString(page))
  }
  return zip.generateAsync({ type: 'uint8array' })
}

const parse = (text: string) => new DOMParser().parseFromString(text || '<none/>', 'application/xml')

/** The renderer draws a tint far too dark; the same lightness in other words it draws right. */
function lighten(tint: Element): void {
  const share = Number(tint.getAttribute('val'))
  const steps = { 'a:lumMod': share, 'a:lumOff': 100_000 - share }
  for (const [name, value] of Object.entries(steps)) {
    const step = tint.ownerDocument.createElementNS(tint.namespaceURI, name)
    step.setAttribute('val', String(value))
    tint.before(step)
  }
  tint.remove()
}

const FILLS = ['a:solidFill', 'a:gradFill', 'a:pattFill', 'a:blipFill', 'a:noFill']

const child = (element: Element | undefined, ...names: string[]) =>
  element && [...element.children].find(({ tagName }) => names.includes(tagName))

function paint(table: Element, style: Element): void {
  const choices = child(table, 'a:tblPr')
  const isOn = (name: string) => /^(1|true)$/.test(choices?.getAttribute(name) ?? '')
  const rows = [...table.children].filter(({ tagName }) => tagName === 'a:tr')
  rows.forEach((row, at) => {
    const isHead = at === 0 && isOn('firstRow')
    const isStriped = isOn('bandRow') && (at - Number(isOn('firstRow'))) % 2 === 0
    const parts = [isHead && 'a:firstRow', !isHead && isStriped && 'a:band1H', 'a:wholeTbl'].flatMap(
      (name) => (name && child(style, name)) || [],
    )
    const fill = first(parts, (part) => child(child(child(part, 'a:tcStyle'), 'a:fill'), ...FILLS))
    const ink = first(parts, (part) => child(child(part, 'a:tcTxStyle'), 'a:schemeClr', 'a:srgbClr'))
    for (const look of fill ? row.getElementsByTagName('a:tcPr') : [])
      if (!child(look, ...FILLS)) look.append(table.ownerDocument.importNode(fill!, true))
    for (const letters of ink ? row.getElementsByTagName('a:rPr') : []) {
      if (child(letters, ...FILLS)) continue
      const colour = table.ownerDocument.createElementNS(table.namespaceURI, 'a:solidFill')
      colour.append(table.ownerDocument.importNode(ink!, true))
      // Schema order: only a line comes before it.
      const line = child(letters, 'a:ln')
      if (line) line.after(colour)
      else letters.prepend(colour)
    }
  })
}

const first = (parts: readonly Element[], find: (part: Element) => Element | undefined) =>
  parts.map(find).find((found) => found)
