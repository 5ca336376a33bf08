import { BlobReader, configure, ZipReader, type Entry } from '@zip.js/zip.js'
import { ArchiveTooLarge } from './readZipEntry'

configure({ useWebWorkers: false })

/** Some megabytes can name a million files: they would fill the memory before any of them is opened. */
const MOST_ENTRIES = 10_000

/** All that an archive holds. Nothing is unpacked yet. */
export async function listZipEntries(file: Blob): Promise<Entry[]> {
  const entries: Entry[] = []
  for await (const entry of new ZipReader(new BlobReader(file), { strictness: 'tolerant' }).getEntriesGenerator()) {
    if (entries.length === MOST_ENTRIES) throw new ArchiveTooLarge()
    entries.push(entry)
  }
  return entries
}
