import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { constants, deflateRawSync } from 'node:zlib'
import { paragraph, run, wordFile } from '../../src/previews/fixtures/wordFile.ts'
import { readTexts } from '../cloudtasks/material.ts'
import { createTestServer } from '../testServer.ts'
import { readDocument } from './readDocument.ts'

const PDF = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 99 99]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>endobj
4 0 obj<</Length 35>>stream
BT /F 9 Tf 9 50 Td (28000 a month) Tj ET
endstream endobj
5 0 obj<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>endobj
trailer<</Root 1 0 R>>`

/** A PDF of three megabytes that becomes three gigabytes when it is decompressed. */
function hugePdf() {
  const [head = '', tail = ''] = PDF.split(/<<\/Length[^]*ET/)
  const room = deflateRawSync(new Uint8Array(16 * 1024 * 1024), { finishFlush: constants.Z_FULL_FLUSH })
  const stream = [new Uint8Array([0x78, 0x9c]), ...Array<typeof room>(200).fill(room), deflateRawSync('')]
  const length = stream.reduce((sum, part) => sum + part.length, 0)
  return new Blob([head, `<</Length ${length}/Filter/FlateDecode>>\nstream\n`, ...stream, tail])
}

test.each([
  ['offer.pdf', () => new Blob([PDF]), '28000 a month'],
  [
    '纪要.docx',
    () => wordFile(paragraph(run('周五前') + run('交方案')) + paragraph(run('周一再看 R&amp;D'))),
    '周五前交方案\n周一再看 R&D',
  ],
  ['broken.pdf', () => new Blob(['%PDF-1.4']), ''],
  ['huge.pdf', hugePdf, ''],
])('readDocument extracts the text of %s', async (filename, make, text) => {
  const { world } = createTestServer()
  await world.files.write('1', new Uint8Array(await (await make()).arrayBuffer()))
  expect(await readDocument(world, { userId: '1', id: '1', filename })).toBe(text)
  expect(process.resourceUsage().maxRSS).toBeLessThan(1_200_000)
})

test('long Word documents leave only the text for the model in memory', async () => {
  const { world } = createTestServer()
  const bytes = new Uint8Array(await (await wordFile(paragraph(run('海'.repeat(3_000_000))))).arrayBuffer())
  await world.files.write('1', bytes)
  setFlagsFromString('--expose-gc')
  const collectGarbage = runInNewContext('gc') as () => void
  collectGarbage()
  const before = process.memoryUsage().heapUsed
  const file = { userId: '1', id: '1', filename: '合同.docx', mimeType: '', size: bytes.length }
  const texts = await readTexts(world, Array<typeof file>(10).fill(file))
  collectGarbage()
  expect(process.memoryUsage().heapUsed - before).toBeLessThan(10_000_000)
  expect(texts).toHaveLength(10)
})
