import type { Entry, FileEntry } from '@zip.js/zip.js'
import { TEXT_PREVIEW_MAX_BYTES } from '@/media/files/fileKinds'
import { listZipEntries } from '@/media/files/listZipEntries'
import { readZipEntry } from '@/media/files/readZipEntry'
import { zipEntryName } from '@/media/files/zipEntryName'
import { mediaTypeOfName } from '../media/mediaTypeOfName'

export interface ZipEntry {
  path: string
  isDir: boolean
  size: number
  /** The entry of the ZIP library, from which the file is unpacked. */
  source: Entry
}

/** Lists the contents of an archive, folders first, without unpacking them. */
export async function listArchive(blob: Blob): Promise<ZipEntry[]> {
  const entries = await listZipEntries(blob)
  return entries
    .map((source) => ({
      path: zipEntryName(source).replace(/\/$/, ''),
      isDir: source.directory,
      size: source.uncompressedSize || 0,
      source,
    }))
    .sort((one, other) => Number(other.isDir) - Number(one.isDir) || one.path.localeCompare(other.path, 'zh-CN'))
}

/** Unpacks one file, up to the size limit for previews. */
export const extractEntry = ({ path, source }: ZipEntry): Promise<Blob> =>
  readZipEntry(source as FileEntry, { bytesLeft: TEXT_PREVIEW_MAX_BYTES }, mediaTypeOfName(path))
