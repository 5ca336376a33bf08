import type { FileEntry } from '@zip.js/zip.js'

/** How much may still be inflated of one archive: many entries of a bearable size would fill the memory as well. */
export interface UnpackAllowance {
  bytesLeft: number
}

export class ArchiveTooLarge extends Error {
  constructor() {
    super('压缩包内文件过大')
  }
}

/** Inflates an entry, but never beyond the allowance: what an archive says of its sizes need not be true. */
export async function readZipEntry(entry: FileEntry, allowance: UnpackAllowance, type?: string): Promise<Blob> {
  if (entry.uncompressedSize > allowance.bytesLeft) throw new ArchiveTooLarge()
  const parts: BlobPart[] = []
  const collect = new WritableStream<Uint8Array<ArrayBuffer>>({
    write(part) {
      allowance.bytesLeft -= part.length
      if (allowance.bytesLeft < 0) throw new ArchiveTooLarge()
      parts.push(part)
    },
  })
  await entry.getData(collect, { checkSignature: true })
  return new Blob(parts, { type })
}
