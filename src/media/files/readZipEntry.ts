import type { FileEntry } from '@zip.js/zip.js'

/** How many bytes may still be unpacked from one archive in total, because many small files can fill the memory too. */
export interface UnpackAllowance {
  bytesLeft: number
}

export class ArchiveTooLarge extends Error {
  constructor() {
    super('压缩包内文件过大')
  }
}

/** Unpacks one file of an archive. The real bytes are counted, because the size given in the archive may be false. */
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
