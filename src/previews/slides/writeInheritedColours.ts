/**
 * Finds shapes that define a colour for their text, usually white. Other shapes need no change: their text is dark, as
 * the renderer draws it by default.
 */
const SHAPE_TEXT_COLOUR = /<a:fontRef[^>]*>\s*<a:(srgbClr|schemeClr val="(?!tx1|dk1))/

/**
 * The renderer ignores the colours that a table gets from its style, and a text from its shape. So this function writes
 * these colours into the table cells and the texts. Returns the changed file.
 */
export async function writeInheritedColours(blob: Blob): Promise<Uint8Array> {
  const { default: JSZip } = await import('jszip')
  const bytes = new Uint8Array(await blob.arrayBuffer())
  const zip = await JSZip.loadAsync(bytes)
  const styles = parse((await zip.file('ppt/tableStyles.xml')?.async('text')) ?? '')
  for (const tint of Array.from(styles.getElementsByTagName('a:tint'))) replaceTint(tint)
  const byId = new Map(
    [...styles.getElementsByTagName('a:tblStyle')].map((each) => [each.getAttribute('styleId'), each]),
  )
  let hasChanged = false
  for (const slide of zip.file(/^ppt\/(slides\/|diagrams\/drawing)[^/]+\.xml$/)) {
    const text = await slide.async('text')
    const hasTables = byId.size > 0 && text.includes('<a:tableStyleId>')
    if (!hasTables && !SHAPE_TEXT_COLOUR.test(text)) continue
    const page = parse(text)
    for (const table of page.getElementsByTagName('a:tbl')) {
      const style = byId.get(table.getElementsByTagName('a:tableStyleId')[0]?.textContent ?? null)
      if (style) colourTable(table, style)
    }
    for (const font of page.getElementsByTagName('a:fontRef')) colourShapeText(font)
    zip.file(slide.name, new XMLSerializer().serializeToString(page))
    hasChanged = true
  }
  return hasChanged ? zip.generateAsync({ type: 'uint8array' }) : bytes
}

const parse = (text: string) => new DOMParser().parseFromString(text || '<none/>', 'application/xml')

/** Replaces a tint, which the renderer draws far too dark, by an equivalent pair of values that it draws correctly. */
function replaceTint(tint: Element): void {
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

function colourTable(table: Element, style: Element): void {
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
    const textColour = first(parts, (part) => child(child(part, 'a:tcTxStyle'), 'a:schemeClr', 'a:srgbClr'))
    for (const look of fill ? row.getElementsByTagName('a:tcPr') : [])
      if (!child(look, ...FILLS)) look.append(table.ownerDocument.importNode(fill!, true))
    if (textColour) colourText(row, textColour)
  })
}

function colourShapeText(font: Element): void {
  const [textColour] = font.children
  const shape = font.parentElement?.parentElement
  const text = [...(shape?.children ?? [])].find(({ tagName }) => tagName.endsWith(':txBody'))
  if (textColour && text && !child(text, 'a:lstStyle')?.getElementsByTagName('a:solidFill').length)
    colourText(text, textColour)
}

/** Sets a colour for all text that has none of its own. */
function colourText(text: Element, textColour: Element): void {
  for (const letters of text.getElementsByTagName('a:rPr')) {
    if (child(letters, ...FILLS)) continue
    const colour = text.ownerDocument.createElementNS(textColour.namespaceURI, 'a:solidFill')
    colour.append(text.ownerDocument.importNode(textColour, true))
    // In a valid file, the outline (`a:ln`) comes before the colour.
    const line = child(letters, 'a:ln')
    if (line) line.after(colour)
    else letters.prepend(colour)
  }
}

const first = (parts: readonly Element[], find: (part: Element) => Element | undefined) =>
  parts.map(find).find((found) => found)
