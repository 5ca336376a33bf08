import { BlobReader, configure, ZipReader, type Entry } from '@zip.js/zip.js'
import { ArchiveTooLarge } from './readZipEntry'

configure({ useWebWorkers: false })

/** An archive of a few megabytes can list a million files. The list alone would fill the memory. */
const MAX_ENTRIES = 10_000

/** Lists the files and folders of an archive without unpacking them. */
export async function listZipEntries(file: Blob): Promise<Entry[]> {
  const entries: Entry[] = []
  for await (const entry of new ZipReader(new BlobReader(file), { strictness: 'tolerant' }).getEntriesGenerator()) {
    if (entries.length === MAX_ENTRIES) throw new ArchiveTooLarge()
    entries.push(entry)
  }
  return entries
}
