/*
 * Builds small presentations in memory as zip archives of XML strings, loads them with
 * loadPresentation and inspects the SVG that slideAsSvg returns for the first slide. The real
 * renderer runs in between, so each of these tests covers both the changes made to the model and
 * what is finally drawn. The helpers nest: paragraphs go into shapes, shapes into a deck, and a
 * test may add further parts or alter the XML with replace. The last test needs no deck, because
 * slideAsSvg doesn't call fitLines; it passes SVG to that function directly.
 */
import { BlobWriter, TextReader, ZipWriter } from '@zip.js/zip.js'
import { fitLines } from './fitLines'
import { loadPresentation, slideAsSvg } from './loadPresentation'

// The browser build of the renderer. The one for Node would first read all fonts of the machine.
vi.mock('pptx-glimpse', () => import('../../../node_modules/pptx-glimpse/dist/browser.js'))

const NAMES =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" ' +
  'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" ' +
  'xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"'
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const DIAGRAM = 'http://schemas.openxmlformats.org/drawingml/2006/diagram'
const DRAWN = 'http://schemas.microsoft.com/office/drawing/2008/diagram'
const DRAWING = 'http://schemas.microsoft.com/office/2007/relationships/diagramDrawing'
const links = (...list: string[]) =>
  `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${list.join('')}</Relationships>`
/**
 * The default id is the one by which presentation.xml refers to its slide. Parts with several
 * relationships have to pass distinct ids.
 */
const relation = (type: string, target: string, id = 'r1') =>
  `<Relationship Id="${id}" Type="${type}" Target="${target}"/>`
const link = (type: string, target: string) => links(relation(`${OFFICE}/${type}`, target))

/**
 * The box is 500000 EMU high, about 39 points, so it holds only one line of the 24-point text from
 * `paragraph`. Tests replace exact substrings of this XML, so a change here can turn their
 * replacements into no-ops.
 */
const shape = (text: string, kind = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="b"/><p:cNvSpPr/><p:nvPr>${kind}</p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="5000000"/><a:ext cx="3000000" cy="500000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr wrap="square"/><a:lstStyle/>${text}</p:txBody></p:sp>`
const paragraph = (text: string, look = '', letters = '') =>
  `<a:p>${look}<a:r><a:rPr sz="2400">${letters}</a:rPr><a:t>${text}</a:t></a:r></a:p>`

/**
 * `more` is spread last, so it can add parts or replace a default one. Added XML parts get the
 * general content type, as only the presentation and the slide have an entry of their own.
 */
async function deck(content: string, more: Record<string, string> = {}): Promise<Blob> {
  const files = {
    '[Content_Types].xml': `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/ppt/presentation.xml" ContentType="application/vnd.openxmlformats-officedocument.presentationml.presentation.main+xml"/><Override PartName="/ppt/slides/slide1.xml" ContentType="application/vnd.openxmlformats-officedocument.presentationml.slide+xml"/></Types>`,
    '_rels/.rels': link('officeDocument', 'ppt/presentation.xml'),
    'ppt/_rels/presentation.xml.rels': link('slide', 'slides/slide1.xml'),
    'ppt/presentation.xml': `<p:presentation ${NAMES}><p:sldIdLst><p:sldId id="256" r:id="r1"/></p:sldIdLst><p:sldSz cx="9144000" cy="6858000"/></p:presentation>`,
    'ppt/slides/slide1.xml': `<p:sld ${NAMES}><p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree></p:cSld></p:sld>`,
    ...more,
  }
  const zip = new ZipWriter(new BlobWriter())
  for (const [name, content] of Object.entries(files)) await zip.add(name, new TextReader(content))
  return zip.close()
}

async function draw(content: string): Promise<string> {
  return slideAsSvg(await loadPresentation(await deck(content)), 0)
}

/**
 * The alternative for style elements comes first, so that their CSS goes too; the one for tags
 * alone would leave it as text. Removing whitespace makes the result independent of where lines
 * were broken.
 */
const wordsOf = (svg: string) => svg.replace(/<style.*?<\/style>|<[^>]+>|\s/g, '')

test('a slide keeps every word of a text that is longer than its box', async () => {
  const lines = Array.from({ length: 12 }, (_, at) => `第${at}条：比它的框还要长的一段话`)
  const drawn = wordsOf(await draw(shape(lines.map((line) => paragraph(line)).join(''))))
  for (const line of lines) expect(drawn).toContain(line)
})

const bullet = (font: string, letter: string) =>
  `<a:pPr><a:buFont typeface="${font}"/><a:buChar char="${letter}"/></a:pPr>`

// The whole text of the slide is compared, so a leftover original symbol would fail as well. The
// Arial bullet checks that an ordinary character stays as it is. The number is escaped in the XML,
// because the model must contain the literal text that writeNumber looks for.
test.each([
  [
    'the bullets of Office fonts',
    shape(paragraph('一', bullet('Wingdings', 'Ø')) + paragraph('二', bullet('Arial', '–'))),
    '➢一–二',
  ],
  ['an arrow that was typed as "->"', shape(paragraph('à', '', '<a:sym typeface="Wingdings"/>')), '→'],
  ['its own number', shape(paragraph('&lt;number&gt;'), '<p:ph type="sldNum"/>'), '1'],
])('a slide shows %s', async (_, content, words) => {
  expect(wordsOf(await draw(content))).toBe(words)
})

/**
 * `ground` stands before the shape tree, where the format expects the background.
 */
const page = (kind: string, content: string, ground = '') =>
  `<p:${kind} ${NAMES}><p:cSld>${ground}<p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree></p:cSld></p:${kind}>`
const colour = (value: string) => `<a:solidFill><a:srgbClr val="${value}"/></a:solidFill>`
const filled = (text: string, kind: string, value: string) =>
  shape(text, kind).replace('</a:prstGeom>', `</a:prstGeom>${colour(value)}`)

// Each fill takes a different path. The title has no index, so it is matched by kind; its
// counterpart in the layout has no fill, so the master's blue is used, although the types are
// ctrTitle and title. The other placeholder finds index 13 in the layout and gets green.
test('shapes get the fills that they inherit from the layout, the master and the background', async () => {
  // fillWithBackground finds such shapes by their id in the raw XML, so this one needs an id that
  // differs from the 2 of the placeholders.
  const onGround = shape('').replace('<p:sp>', '<p:sp useBgFill="1">').replace('id="2"', 'id="9"')
  const places = [shape(paragraph('题'), '<p:ph type="ctrTitle"/>'), shape(paragraph('文'), '<p:ph idx="13"/>')]
  const file = await deck(places.join('') + onGround, {
    'ppt/slides/_rels/slide1.xml.rels': link('slideLayout', '../slideLayouts/slideLayout1.xml'),
    'ppt/slideLayouts/slideLayout1.xml': page(
      'sldLayout',
      shape('', '<p:ph type="ctrTitle"/>') + filled('', '<p:ph idx="13"/>', '00AA11'),
    ),
    'ppt/slideLayouts/_rels/slideLayout1.xml.rels': link('slideMaster', '../slideMasters/slideMaster1.xml'),
    'ppt/slideMasters/slideMaster1.xml': page(
      'sldMaster',
      filled('', '<p:ph type="title"/>', '0000BB'),
      `<p:bg><p:bgPr>${colour('CC0022')}</p:bgPr></p:bg>`,
    ),
  })
  const svg = await slideAsSvg(await loadPresentation(file), 0)
  // Only rectangles and paths count, so text colours don't get into the list.
  const fills = [...svg.matchAll(/<(?:rect|path)[^>]* fill="(#\w{6})"/g)].map(([, fill]) => fill!.toLowerCase())
  // The order is that of drawing: first the slide's background, which comes from the master, then
  // the three shapes as they stand in the slide. The last one repeats the red of the background.
  expect(fills).toEqual(['#cc0022', '#0000bb', '#00aa11', '#cc0022'])
})

test('a horizontal line is drawn even if it has a shadow', async () => {
  // The height of 0 is what matters: `fix` removes effects only from connectors that lack a width
  // or a height.
  const line = `<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="3" name="l"/><p:cNvCxnSpPr/><p:nvPr/></p:nvCxnSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="3000000" cy="0"/></a:xfrm><a:prstGeom prst="line"><a:avLst/></a:prstGeom><a:ln w="12700">${colour('FF0000')}</a:ln><a:effectLst><a:outerShdw blurRad="40000" dist="20000"><a:srgbClr val="000000"/></a:outerShdw></a:effectLst></p:spPr></p:cxnSp>`
  const svg = await draw(line)
  expect(svg).toContain('stroke="#ff0000"')
  // The shadow is given up so that the line itself is drawn.
  expect(svg).not.toContain('filter=')
})

test('a line that is stored as a shape keeps its arrowhead', async () => {
  const look = '<a:ln w="12700"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill><a:tailEnd type="triangle"/></a:ln>'
  // The text body has to go, because `fix` turns a line into a connector only if it has none.
  const arrow = shape('')
    .replace('prst="rect"><a:avLst/></a:prstGeom>', `prst="line"><a:avLst/></a:prstGeom>${look}`)
    .replace(/<p:txBody>.*<\/p:txBody>/, '')
  expect(await draw(arrow)).toContain('marker-end')
})

test('text on a coloured shape has the text colour of the shape', async () => {
  const style = '<p:style><a:fontRef idx="minor"><a:srgbClr val="FFEE00"/></a:fontRef></p:style>'
  const red = '<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>'
  const text = paragraph('一') + paragraph('二', '', red)
  // The first run has no colour and takes the yellow of the shape's font reference. The second has
  // its own red, which must win.
  const svg = await draw(shape(text).replace('<p:txBody>', `${style}<p:txBody>`))
  expect(svg).toMatch(/fill="#ffee00"[^>]*>一.*fill="#ff0000"[^>]*>二/i)
})

/** The height of a 24-point letter in pixels. */
const LETTER_HEIGHT = 32

test('table rows without a height of their own do not overlap', async () => {
  const rows = ['甲', '乙', '丙'].map(
    (text) => `<a:tr h="0"><a:tc><a:txBody><a:bodyPr/>${paragraph(text)}</a:txBody><a:tcPr/></a:tc></a:tr>`,
  )
  const svg = await draw(
    `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="3" name="t"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="3000000" cy="900000"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table"><a:tbl><a:tblPr/><a:tblGrid><a:gridCol w="3000000"/></a:tblGrid>${rows.join('')}</a:tbl></a:graphicData></a:graphic></p:graphicFrame>`,
  )
  // If fewer than three rows match, a difference becomes NaN and the comparison fails, so the test
  // can't pass on an empty result.
  const [first, second, third] = [...svg.matchAll(/translate\(0, ([\d.]+)\)"><text/g)].map(([, top]) => Number(top))
  // A row with one 24-point line is estimated at 7.2 + 24 × 1.2 = 36 points, which is 48 pixels
  // and thus more than a letter's 32.
  expect(second! - first!).toBeGreaterThan(LETTER_HEIGHT)
  expect(third! - second!).toBeGreaterThan(LETTER_HEIGHT)
})

test('SmartArt diagrams are drawn, also those that contain pictures', async () => {
  const frame = (data: string) =>
    `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="4" name="d"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="6000000" cy="6000000"/></p:xfrm><a:graphic><a:graphicData uri="${DIAGRAM}"><dgm:relIds xmlns:dgm="${DIAGRAM}" r:dm="${data}"/></a:graphicData></a:graphic></p:graphicFrame>`
  const data = (drawing: string) =>
    `<dgm:dataModel xmlns:dgm="${DIAGRAM}" ${NAMES}><dgm:extLst><a:ext uri="x"><dsp:dataModelExt xmlns:dsp="${DRAWN}" relId="${drawing}" minVer="x"/></a:ext></dgm:extLst></dgm:dataModel>`
  // A diagram's drawing has the same structure as a slide's shapes, but in its own namespace, so
  // the prefix of the elements is exchanged.
  const drawing = (text: string) =>
    `<dsp:drawing xmlns:dsp="${DRAWN}" ${NAMES}><dsp:spTree><dsp:nvGrpSpPr/><dsp:grpSpPr/>${shape(paragraph(text)).replace(/(<\/?)p:/g, '$1dsp:')}</dsp:spTree></dsp:drawing>`
  // The drawings are listed in the opposite order of the data, so pairing them by position would
  // swap the two texts; only relId tells which belongs where. The second data part already has
  // relationships, to which joinDiagrams must add the drawing instead of replacing them.
  const file = await deck(frame('d1') + frame('d2'), {
    'ppt/slides/_rels/slide1.xml.rels': links(
      relation(`${OFFICE}/diagramData`, '../diagrams/data1.xml', 'd1'),
      relation(`${OFFICE}/diagramData`, '../diagrams/data2.xml', 'd2'),
      relation(DRAWING, '../diagrams/drawing2.xml', 'r8'),
      relation(DRAWING, '../diagrams/drawing1.xml', 'r9'),
    ),
    'ppt/diagrams/data1.xml': data('r9'),
    'ppt/diagrams/data2.xml': data('r8'),
    'ppt/diagrams/_rels/data2.xml.rels': link('image', '../media/image1.png'),
    'ppt/diagrams/drawing1.xml': drawing('流程'),
    'ppt/diagrams/drawing2.xml': drawing('层级'),
  })
  expect(wordsOf(await slideAsSvg(await loadPresentation(file), 0))).toBe('流程层级')
})

test('a text that would run out of the slide in a replacement font gets a smaller size', () => {
  // The right limit is 204 − 4 = 200. A line at the start begins at 50, which leaves 150 pixels; a
  // centred one has its middle at 50 + 25 × 2 = 100.
  const draw = (text: string, anchor = 'start') =>
    `<svg xmlns="http://www.w3.org/2000/svg" width="204" height="100"><g transform="translate(50, 0) scale(2, 2)"><text><tspan x="${anchor === 'start' ? 0 : 25}" text-anchor="${anchor}" font-size="10pt">${text}</tspan></text></g></svg>`
  // Each character measures 10 pixels whatever the font, and the group's scale doubles that. Seven
  // characters need 140 pixels and fit.
  const sizes = (svg: string) => Number(/font-size="([\d.]+)pt"/.exec(fitLines(svg, (text) => text.length * 10))?.[1])
  expect(sizes(draw('1234567'))).toBe(10)
  // The line needs 160 pixels, but the slide only has room for 150. So its font size of 10 is reduced.
  expect(sizes(draw('12345678'))).toBeCloseTo(9.375)
  // A centred line is limited by its nearer side: 2 × min(96, 100) = 192 pixels for the 200 that
  // it needs.
  expect(sizes(draw('1234567890', 'middle'))).toBeCloseTo(10 * (192 / 200))
  // This line is so long that it is meant to run out of the slide, so it keeps its size.
  expect(sizes(draw('1'.repeat(20)))).toBe(10)
})
