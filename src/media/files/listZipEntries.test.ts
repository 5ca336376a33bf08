import { TextReader, Uint8ArrayWriter, ZipWriter } from '@zip.js/zip.js'
import { listZipEntries } from './listZipEntries'
import { ArchiveTooLarge } from './readZipEntry'

/** Creates an archive that lists its only file `times` times. */
async function packRepeated(times: number): Promise<Blob> {
  const zip = new ZipWriter(new Uint8ArrayWriter())
  await zip.add('a', new TextReader(''))
  const bytes = await zip.close()
  const end = new DataView(bytes.buffer, bytes.length - 22)
  const start = end.getUint32(16, true)
  const names = bytes.slice(start, end.byteOffset)
  for (const place of [8, 10]) end.setUint16(place, times, true)
  end.setUint32(12, names.length * times, true)
  return new Blob([bytes.slice(0, start), ...Array<BlobPart>(times).fill(names), bytes.slice(end.byteOffset)])
}

test('an archive that lists too many files is refused before the list fills the memory', async () => {
  expect(await listZipEntries(await packRepeated(3))).toHaveLength(3)
  await expect(listZipEntries(await packRepeated(60_000))).rejects.toThrow(ArchiveTooLarge)
})
