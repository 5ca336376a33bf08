import type { FileEntry } from '@zip.js/zip.js'
import { listZipEntries } from '@/media/files/listZipEntries'
import { ArchiveTooLarge, readZipEntry, type UnpackAllowance } from '@/media/files/readZipEntry'

const MAX_UNPACKED_BYTES = 200 * 1024 * 1024
/** The limit for all `TEXT_PARTS` together. A document of 500 pages has about three million characters. */
const MAX_TEXT_BYTES = 20 * 1024 * 1024
const MAX_PARAGRAPHS = 10_000
const MAX_MARKS = 200_000

const TEXT_PARTS = /^\/?(word\/document|ppt\/slides\/[^/]+)\.xml$/i
const PARAGRAPHS = /<(?:w|a):p[\s/>]/g
const MARKS = /<[^/]/g

/**
 * Throws `ArchiveTooLarge` if an Office file is too large to be shown. Newer Office files are ZIP archives, so
 * even a small file may be huge when it is unpacked.
 */
export async function checkOfficeFile(blob: Blob): Promise<void> {
  const entries = (await listZipEntries(blob)).filter((entry): entry is FileEntry => !entry.directory)
  const allowance: UnpackAllowance = { bytesLeft: MAX_UNPACKED_BYTES }
  const textAllowance: UnpackAllowance = { bytesLeft: MAX_TEXT_BYTES }
  if (entries.reduce((sum, { uncompressedSize }) => sum + uncompressedSize, 0) > MAX_UNPACKED_BYTES)
    throw new ArchiveTooLarge()
  for (const entry of entries) {
    const isText = TEXT_PARTS.test(entry.filename)
    // Everything is unpacked here, because the sizes given in an archive may be false.
    const part = await readZipEntry(entry, isText ? textAllowance : allowance)
    if (!isText) continue
    // These two limits apply to each slide, because slides are drawn one by one.
    const text = await part.text()
    if (count(text, PARAGRAPHS) > MAX_PARAGRAPHS || count(text, MARKS) > MAX_MARKS) throw new ArchiveTooLarge()
  }
}

const count = (text: string, pattern: RegExp): number => text.match(pattern)?.length ?? 0
