import { BlobWriter, TextReader, ZipWriter } from '@zip.js/zip.js'
import { loadPresentation, slideAsSvg } from './loadPresentation'

const NAMES =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" ' +
  'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" ' +
  'xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"'
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const link = (type: string, target: string) =>
  `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="r1" Type="${OFFICE}/${type}" Target="${target}"/></Relationships>`
const LINES = Array.from({ length: 12 }, (_, at) => `第 ${at} 条：比它的框还要长的一段话`)

async function deck(): Promise<Blob> {
  const text = LINES.map((line) => `<a:p><a:r><a:rPr sz="2400"/><a:t>${line}</a:t></a:r></a:p>`).join('')
  const files = {
    '[Content_Types].xml': `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/ppt/presentation.xml" ContentType="application/vnd.openxmlformats-officedocument.presentationml.presentation.main+xml"/><Override PartName="/ppt/slides/slide1.xml" ContentType="application/vnd.openxmlformats-officedocument.presentationml.slide+xml"/></Types>`,
    '_rels/.rels': link('officeDocument', 'ppt/presentation.xml'),
    'ppt/_rels/presentation.xml.rels': link('slide', 'slides/slide1.xml'),
    'ppt/presentation.xml': `<p:presentation ${NAMES}><p:sldIdLst><p:sldId id="256" r:id="r1"/></p:sldIdLst><p:sldSz cx="9144000" cy="6858000"/></p:presentation>`,
    'ppt/slides/slide1.xml': `<p:sld ${NAMES}><p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/><p:sp><p:nvSpPr><p:cNvPr id="2" name="b"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="5000000"/><a:ext cx="3000000" cy="500000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr wrap="square"/><a:lstStyle/>${text}</p:txBody></p:sp></p:spTree></p:cSld></p:sld>`,
  }
  const zip = new ZipWriter(new BlobWriter())
  for (const [name, content] of Object.entries(files)) await zip.add(name, new TextReader(content))
  return zip.close()
}

test('a slide keeps every word of a text that is longer than its box', async () => {
  const slides = await loadPresentation(await deck())
  expect(slides).toMatchObject({ count: 1, shape: 4 / 3 })
  const svg = await slideAsSvg(slides, 0)
  const drawn = svg.replace(/<style>.*?<\/style>|<[^>]+>|\s/g, '')
  for (const line of LINES) expect(drawn).toContain(line.replaceAll(' ', ''))
})
